import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { noteDraftChanged, noteEditorClosed, noteEditorOpened } from '../aiNotepadSlice';
import { selectNoteEditor } from '../notepadSelectors';
import { resolveServerMeetingId } from '../outbox/serverIds';
import { joinNoteTexts } from './joinNoteTexts';
import { saveNoteNow } from './saveNote';

/**
 * Writes a note's new text as if it had been typed: where the note is open it shows at once, beside what was written there
 * since. `base` is the text that the new one began from. True when the text is safe.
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
    // A text that nobody has taken must stay in the editor's record.
    const isTaken = isSaved && selectNoteEditor(getState(), id)?.dirty !== true;
    if (!wasOpen && !isSelected && isTaken) dispatch(noteEditorClosed({ meetingId: id }));
    return isSaved;
  };
