import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { noteDraftChanged, noteEditorClosed, noteEditorOpened } from '../aiNotepadSlice';
import { selectNoteEditor } from '../notepadSelectors';
import { resolveServerMeetingId } from '../outbox/serverIds';
import { mergeNoteTexts } from './mergeNoteTexts';
import { saveNoteNow } from './saveNote';

/**
 * Changes a note's text from `base` to `html`, and merges this with what the user has typed since. Returns true when
 * the text is stored on this device or on the server.
 */
export const appendToNoteAsync =
  (given: Id, base: string, html: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const meetingId = resolveServerMeetingId(given);
    const known = selectNoteEditor(getState(), meetingId);
    const wasOpen = known !== null;
    if (!wasOpen) dispatch(noteEditorOpened({ meetingId, notes: base }));
    dispatch(noteDraftChanged({ meetingId, draft: mergeNoteTexts(base, html, known?.draft ?? base) }));
    const isSaved = await dispatch(saveNoteNow(meetingId));
    const id = resolveServerMeetingId(meetingId);
    const isSelected = String(getState().aiNotepad.selectedMeetingId) === String(id);
    // Keeps the editor's state until the server has the text, because it may be the only copy.
    const isTaken = isSaved && selectNoteEditor(getState(), id)?.dirty !== true;
    if (!wasOpen && !isSelected && isTaken) dispatch(noteEditorClosed({ meetingId: id }));
    return isSaved;
  };
