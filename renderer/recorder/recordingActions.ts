import { currentDomain } from '../foundation/addresses';
import { urlScheme } from '../foundation/identity/appIdentity';
import { log } from '../foundation/log/log';
import { inOrder } from '../foundation/session/inOrder';
import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { showToast } from '../foundation/utils/showToast';
import { refreshAfterLoad, refreshRecordingRow } from './cloud/refreshRecordingRow';
import { openSignedIn } from './openSignedIn';
import { sessionTokenOf } from './recorderChecks';
import { recorderErrorMessage } from './recorderLabels';
import { cloudItemUpserted } from './recorderSlice';
import type { Recording, RecordingVisibility } from './service/recorderRecords';
import { recorderService, recordingWebUrl } from './service/recorderService';
import type { RecordingChanges } from './service/recordingCalls';

/**
 * Sends a change of a recording when all earlier changes of it have a response. Otherwise, a recording could stay public
 * although the user has made it private right after that.
 */
export const changeInOrder = <Result>(recordingId: number, change: () => Promise<Result>): Promise<Result> =>
  inOrder(`recording ${recordingId}`, change);

/**
 * Saves changes to a recording. `described` is the description before the user's changes. Text that others have added
 * to it since then is kept.
 */
export const updateRecordingAsync =
  (recordingId: number, changes: RecordingChanges, described?: string): AppThunk<Promise<Recording | null>> =>
  async (dispatch, getState) => {
    const token = sessionTokenOf(getState);
    if (!token) return null;
    const stillSignedIn = whileSignedIn(getState);
    const findRow = () => getState().recorder.cloud.items.find(({ id }) => id === recordingId);
    let row: Recording | undefined;
    const { description } = changes;
    const joinDescription = async () => {
      if (description === undefined || described === undefined) return description;
      const theirs = (await recorderService.getRecording(token, recordingId)).description ?? '';
      const { mergeTexts } = await import('../aiNotepad/saving/mergeNoteTexts');
      return mergeTexts(described, description, theirs);
    };
    try {
      const recording = await changeInOrder(recordingId, async () => {
        const sent = { ...changes, description: await joinDescription() };
        row = findRow();
        return recorderService.updateRecording(token, recordingId, sent);
      });
      if (!stillSignedIn()) return null;
      const isOutdated = findRow() !== row;
      dispatch(cloudItemUpserted(recording));
      refreshAfterLoad(getState, recordingId);
      // Otherwise, a recording that has become ready during the request would still be shown as unfinished.
      if (isOutdated) void dispatch(refreshRecordingRow(recordingId));
      return recording;
    } catch (failure) {
      log.error('[recorder/update]', failure);
      if (!stillSignedIn()) return null;
      showToast(recorderErrorMessage(failure) ?? 'recorder_update_failed', 'error');
      // Only the response may have been lost. The library would then show a public recording as private.
      void dispatch(refreshRecordingRow(recordingId));
      return null;
    }
  };

const visibilityToasts: Record<RecordingVisibility, string> = {
  anyone: 'recorder_now_anyone',
  company: 'recorder_now_company_visible',
  private: 'recorder_now_private',
};

export const setRecordingVisibilityAsync =
  (recordingId: number, visibility: RecordingVisibility): AppThunk<Promise<Recording | null>> =>
  async (dispatch) => {
    const recording = await dispatch(updateRecordingAsync(recordingId, { visibility }));
    if (recording) showToast(visibilityToasts[visibility], 'success');
    return recording;
  };

/** Makes a private recording visible to the company before it is sent to a chat. Returns false when that failed. */
export const ensureCompanyVisibleAsync =
  (recordingId: number, visibility: string | null | undefined): AppThunk<Promise<boolean>> =>
  async (dispatch) =>
    visibility !== 'private' || (await dispatch(setRecordingVisibilityAsync(recordingId, 'company'))) !== null;

/** Lets one colleague open a private recording before it is sent to them. Returns false when that failed. */
export const ensureSharedWithAsync =
  (recordingId: number, visibility: string, userId: number): AppThunk<Promise<boolean>> =>
  async (_dispatch, getState) => {
    if (visibility !== 'private') return true;
    const token = sessionTokenOf(getState);
    if (!token) return false;
    try {
      await recorderService.addShare(token, recordingId, userId, 'viewer');
      return true;
    } catch (failure) {
      log.error('[recorder/share]', failure);
      return false;
    }
  };

/** Opens the company's website with a tool for the recording, for example "captions". */
export const openRecordingSurfaceAsync =
  (recordingId: number, surface: string): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const page = recordingWebUrl(recordingId);
    if (page) await dispatch(openSignedIn('[recorder/openSurface]', `${page}?open=${encodeURIComponent(surface)}`));
  };

/** Opens a page of the recorder on the company's website, such as "insights". */
export const openRecorderPageAsync =
  (path: string): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const domain = currentDomain();
    if (domain) await dispatch(openSignedIn('[recorder/openPage]', `${urlScheme}://${domain}/apps/recorder/${path}`));
  };
