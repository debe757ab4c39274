import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { meetingUpserted } from '../aiNotepadSlice';
import { selectMeetingById } from '../selectors/meetingSelectors';
import { recordingMeetingPlaceholder } from './recordingFacts';
import { loadSavedRecordings, savedRecordings } from './savedRecordings';

/**
 * Adds the meetings that are only on this device to the list of notes. The meeting assistant, which saves them, starts
 * only when the server responds.
 */
export const listUnsavedMeetings = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  await loadSavedRecordings();
  if (!stillSignedIn()) return;
  for (const { noteId: id, title, startedAt, html, pending, lengthMs, notebookId } of savedRecordings()) {
    // A recording without a length was interrupted in its first half minute. Its text will be saved as a new note.
    if ((!pending && lengthMs === undefined) || selectMeetingById(getState(), id)) continue;
    const row = recordingMeetingPlaceholder({ id, title, startedAt, html, lengthMs, notebookId });
    const status = pending ? 'failed' : 'saving';
    dispatch(meetingUpserted({ ...row, can_edit: false, can_delete: Boolean(pending), status }));
  }
};
