import { whileNotWriting } from '../../foundation/inputGuard/writing';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { meetingUpserted } from '../aiNotepadSlice';
import { selectMeetingById } from '../selectors/meetingSelectors';
import { recordingMeetingPlaceholder } from './recordingFacts';
import { loadSavedRecordings, savedRecordings } from './savedRecordings';

let hasJustStarted = () => false;

/**
 * True until the user types something after the start of the app. The meeting assistant then opens the last unsaved
 * meeting. On a slow network, it starts so late that this would interrupt the user.
 */
export const canOpenUnsavedMeeting = (): boolean => hasJustStarted();

/** Adds the unsaved meetings to the list of notes, because the meeting assistant only starts when the server responds. */
export const listUnsavedMeetings = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  hasJustStarted = whileNotWriting();
  const stillSignedIn = whileSignedIn(getState);
  await loadSavedRecordings();
  if (!stillSignedIn()) return;
  for (const { noteId: id, title, startedAt, html, pending } of savedRecordings()) {
    if (!pending || selectMeetingById(getState(), id)) continue;
    const row = recordingMeetingPlaceholder({ id, title, startedAt, html });
    dispatch(meetingUpserted({ ...row, can_edit: false, status: 'failed' }));
  }
};
