import { isByOwnHand } from '../../foundation/session/byOwnHand';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { tellOfLoss } from '../../realtime/notices/tellOfLoss';
import type { Id } from '../../server/endpoints/pathParts';
import { selectMeetingById } from '../notepadSelectors';
import { removeNotes } from '../notesCache/removeNotes';

/**
 * Returns the note if its disappearance would surprise the user: it is open, belongs to somebody else, and the user
 * isn't leaving it. Otherwise null.
 */
function selectLostNote(state: RootState, id: Id) {
  const note = selectMeetingById(state, id);
  const ownerId = note?.owner_user_id ?? note?.created_by?.id;
  const isOpen = String(state.aiNotepad.shownMeetingId) === String(id);
  if (!note || !isOpen || ownerId == null || String(ownerId) === String(state.auth.currentUserId)) return null;
  return isByOwnHand(`note ${id}`) || isByOwnHand(`notebook ${note.notebook_id}`) ? null : note;
}

/** Removes a note from the app because it was deleted, or because the user has lost access to it. */
export const noteTaken =
  (id: Id): AppThunk =>
  (dispatch, getState) => {
    const lost = selectLostNote(getState(), id);
    if (lost) tellOfLoss(lost.title?.trim() || translator.__('ai_notepad_untitled_note'), 'ai_notepad_left_note');
    dispatch(removeNotes([id]));
  };
