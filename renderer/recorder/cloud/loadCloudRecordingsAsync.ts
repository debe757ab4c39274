import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { recordingFinalStatus } from '../captureUploadRuns';
import { sessionTokenOf } from '../recorderChecks';
import { selectRecorderCloud, selectRecorderEnabled } from '../recorderSelectors';
import { cloudFailed, cloudLoaded, cloudLoading, engagementReceived } from '../recorderSlice';
import type { Recording } from '../service/recorderRecords';
import { recorderService } from '../service/recorderService';
import { refreshRecordingRow } from './refreshRecordingRow';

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

/** Reads the first page of the library, or with `append` the next one. */
export const loadCloudRecordingsAsync =
  ({ append = false }: { append?: boolean } = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const token = sessionTokenOf(getState);
    const { phase, filter, cursor, items: before } = selectRecorderCloud(getState());
    if (!selectRecorderEnabled(getState()) || !token || phase === 'loading' || (append && cursor === null)) return;
    const stillSignedIn = whileSignedIn(getState);
    // The person may have chosen something else meanwhile: then another reading brings it.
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
      // What the person has deleted, or restored, since it was asked for doesn't come back with the answer.
      const now = new Set(selectRecorderCloud(getState()).items.map(({ id }) => id));
      const gone = new Set(before.map(({ id }) => id).filter((id) => !now.has(id)));
      const items = recordings.filter(({ id }) => !gone.has(id));
      dispatch(cloudLoaded({ items, cursor: nextCursor, append }));
      // Some may have been deleted, and restored from elsewhere.
      if (filter.scope !== 'deleted') void platform.recorderBridge.cloudIndexRestore(items.map(({ id }) => id));
      for (const recording of recordings) {
        if (typeof recording.views_count === 'number') dispatch(engagementReceived(engagementOf(recording)));
      }
      // A recording that became ready while the answer was on its way is not told of again.
      const isOutdated = ({ id, status }: Recording) => status !== 'ready' && recordingFinalStatus.get(id) === 'ready';
      for (const { id } of recordings.filter(isOutdated)) void dispatch(refreshRecordingRow(id));
    } catch (failure) {
      log.error('[recorder/cloud] list failed', failure);
      if (isWanted()) dispatch(cloudFailed());
    }
  };
