import { log } from '../../../foundation/log/log';
import type { AppThunk } from '../../../foundation/store/store';
import { showToast } from '../../../foundation/utils/showToast';
import { deliverMenuCommand } from '../../../navigation/menuCommands';
import { navigationSliceActions } from '../../../navigation/navigationSlice';
import type { Id } from '../../../server/endpoints/pathParts';
import { captureNotebookChosen } from '../../aiNotepadSlice';
import { selectRecordMeetingRefusal } from '../../capture/recordMeetingRefusal';
import { showNotesList } from '../../list/showNotesList';
import { hydrate } from '../../notesCache/cacheThunks';
import { showRecordingNote } from '../../recording/recordingNote';
import { selectConsentNoticeOwed, selectRecording } from '../../selectors/captureSelectors';
import { startCapture } from './startCapture';
import { canRecord, isZozuriArmed, startZozuriAsync } from './startZozuriAsync';

/** Called when the user starts a recording. The meeting is saved in the given notebook. */
export const recordMeetingAsync =
  (source: string, { notebookId = null }: { notebookId?: Id | null } = {}): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { noteId, phase } = selectRecording(getState());
    // A recording that is only being saved doesn't prevent the next one.
    if (noteId !== null && (phase === 'recording' || phase === 'paused')) {
      log.info(`[zozuri/record] already recording — showing its note (${source})`);
      dispatch(showRecordingNote());
      return;
    }
    // Loads the stored settings first, because the user may start a recording by keyboard shortcut before the notepad
    // has started.
    await dispatch(hydrate());
    const refusal = selectRecordMeetingRefusal(getState());
    if (!refusal && selectConsentNoticeOwed(getState())) {
      log.info(`[zozuri/record] the company's notice comes first (${source})`);
      dispatch(showNotesList());
      dispatch(navigationSliceActions.toggleNotepadPanel(true));
      deliverMenuCommand('notepad.recordMeeting');
      return;
    }
    if (!canRecord()) await dispatch(startZozuriAsync());
    if (!isZozuriArmed()) {
      log.warn(`[zozuri/record] the capture engine is not armed — nothing to start (${source})`);
      showToast(refusal ?? 'ai_notepad_capture_not_started', 'error');
      return;
    }
    log.info(`[zozuri/record] record meeting from ${source}`);
    dispatch(captureNotebookChosen(notebookId));
    dispatch(startCapture());
  };

export const openRecordingNote = showRecordingNote;
