import { isOwnRemoval } from '../../foundation/session/runOwnRemoval';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { showLossWarning } from '../../realtime/notices/showLossWarning';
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
  return isOwnRemoval(`note ${id}`) || isOwnRemoval(`notebook ${note.notebook_id}`) ? null : note;
}

/** Removes a note from the app because it was deleted, or because the user has lost access to it. */
export const removeUnavailableNote =
  (id: Id): AppThunk =>
  (dispatch, getState) => {
    const lost = selectLostNote(getState(), id);
    if (lost) showLossWarning(lost.title?.trim() || translator.__('ai_notepad_untitled_note'), 'ai_notepad_left_note');
    dispatch(removeNotes([id]));
  };
