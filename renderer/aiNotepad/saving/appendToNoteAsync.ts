import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { noteDraftChanged, noteEditorClosed, noteEditorOpened } from '../aiNotepadSlice';
import { selectNoteEditor } from '../notepadSelectors';
import { resolveServerMeetingId } from '../outbox/serverIds';
import { joinNoteTexts } from './joinNoteTexts';
import { saveNoteNow } from './saveNote';

/**
 * Saves a new text of a note as if the user had typed it. In an open note it appears at once, beside anything that was
 * typed since. `base` is the text from which the new one was made. Returns true when the text is safe.
 */
export const appendToNoteAsync =
  (given: Id, base: string, html: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const meetingId = resolveServerMeetingId(given);
    const known = selectNoteEditor(getState(), meetingId);
    const wasOpen = known !== null;
    if (!wasOpen) dispatch(noteEditorOpened({ meetingId, notes: base }));
    dispatch(noteDraftChanged({ meetingId, draft: joinNoteTexts(base, html, known?.draft ?? base) }));
    const isSaved = await dispatch(saveNoteNow(meetingId));
    const id = resolveServerMeetingId(meetingId);
    const isSelected = String(getState().aiNotepad.selectedMeetingId) === String(id);
    // Text that isn't safe yet must stay in the editor's state.
    const isTaken = isSaved && selectNoteEditor(getState(), id)?.dirty !== true;
    if (!wasOpen && !isSelected && isTaken) dispatch(noteEditorClosed({ meetingId: id }));
    return isSaved;
  };
