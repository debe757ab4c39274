import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { sessionTokenOf } from '../recorderChecks';
import { selectRecorderCloud, selectRecorderEnabled } from '../recorderSelectors';
import { cloudFailed, cloudLoaded, cloudLoading, engagementReceived } from '../recorderSlice';
import type { Recording } from '../service/recorderRecords';
import { recorderService } from '../service/recorderService';
import { changedDuringLoad, refreshRecordingRow } from './refreshRecordingRow';

export const PAGE_SIZE = 30;

const engagementOf = ({ id, views_count, unique_viewers_count, comments_count }: Recording) => ({
  recordingId: id,
  engagement: {
    plays: views_count as number,
    uniqueViewers: unique_viewers_count ?? 0,
    completionRate: null,
    commentsCount: comments_count ?? 0,
  },
});

const rowsById = (items: readonly Recording[]) => new Map(items.map((item) => [item.id, item]));

/** Loads the first page of the library. With `append`, loads the next page. */
export const loadCloudRecordingsAsync =
  ({ append = false }: { append?: boolean } = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const token = sessionTokenOf(getState);
    const { phase, filter, cursor, items: before } = selectRecorderCloud(getState());
    if (!selectRecorderEnabled(getState()) || !token || phase === 'loading' || (append && cursor === null)) return;
    const stillSignedIn = whileSignedIn(getState);
    // False when the user has changed the filter or signed out during the request. The response is then ignored.
    const isWanted = () => stillSignedIn() && selectRecorderCloud(getState()).filter === filter;
    dispatch(cloudLoading());
    try {
      const { recordings, nextCursor } = await recorderService.listRecordings(token, {
        scope: filter.scope,
        sort: filter.sort,
        kind: filter.kind === 'all' ? undefined : filter.kind,
        q: filter.query.trim(),
        limit: PAGE_SIZE,
        cursor: append ? cursor : null,
      });
      if (!isWanted()) return;
      // If the user has renamed or deleted a recording during the request, the response may still contain its old data.
      // The change in the list must then stay.
      const now = rowsById(selectRecorderCloud(getState()).items);
      const earlier = rowsById(before);
      const items = recordings.flatMap((recording) => {
        const row = now.get(recording.id);
        // A restored or edited recording is shown at the top, although it belongs on a later page.
        if (append && row) return [];
        return row === earlier.get(recording.id) ? recording : (row ?? []);
      });
      dispatch(cloudLoaded({ items, cursor: nextCursor, append }));
      // A recording may have been deleted and restored on another device. Its captures on this device must then count
      // as uploaded again.
      if (filter.scope !== 'deleted') void platform.recorderBridge.cloudIndexRestore(items.map(({ id }) => id));
      for (const recording of recordings) {
        if (typeof recording.views_count === 'number') dispatch(engagementReceived(engagementOf(recording)));
      }
      for (const id of changedDuringLoad) void dispatch(refreshRecordingRow(id));
      changedDuringLoad.clear();
    } catch (failure) {
      log.error('[recorder/cloud] list failed', failure);
      if (isWanted()) dispatch(cloudFailed());
    }
  };
