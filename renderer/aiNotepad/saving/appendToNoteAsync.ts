import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { noteDraftChanged, noteEditorClosed, noteEditorOpened } from '../aiNotepadSlice';
import { selectNoteEditor } from '../notepadSelectors';
import { resolveServerMeetingId } from '../outbox/serverIds';
import { joinNoteTexts } from './joinNoteTexts';
import { saveNoteNow } from './saveNote';

/**
 * Saves `html` as the new text of a note, as if the user had typed it. `base` is the note's text before this change. If
 * the note is open, its editor shows the new text merged with what the user has typed since. Returns true when the text
 * is stored on this device or on the server.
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
    // The editor's state is deleted only when the server has the text. Until then, this state may be the only copy of
    // the text.
    const isTaken = isSaved && selectNoteEditor(getState(), id)?.dirty !== true;
    if (!wasOpen && !isSelected && isTaken) dispatch(noteEditorClosed({ meetingId: id }));
    return isSaved;
  };
