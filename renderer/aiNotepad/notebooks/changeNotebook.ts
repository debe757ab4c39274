/*
 * Renames and deletes notebooks optimistically: the store changes at once, the server is asked,
 * and a refusal undoes the change and shows a toast. Both thunks need a connection and resolve to
 * true only when the server has accepted the change. What is needed for undoing is read before the
 * first dispatch. After each request the session is checked, so that an answer arriving after a
 * sign-out no longer touches the store.
 */
import { collapseSpaces } from '../../../common/collapseSpaces';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { notebookRemoved, notebookRenamed, notebookRestored } from '../aiNotepadSlice';
import { selectNotebooks } from '../notepadSelectors';
import { cacheNotebooks } from '../notesCache/cacheThunks';
import { hasWordCharacter, maxNotebookTitleChars, sameNotebookTitle } from '../noteText/noteTitles';
import type { NotepadNotebook } from '../records/notebookRecords';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';
import { failureText } from './notebookFailures';

/**
 * Compares as strings, so that 5 and "5" are the same notebook.
 */
const isNotebook = (id: Id) => (notebook: NotepadNotebook) => String(notebook.id) === String(id);

/** Returns the error message for an invalid title, or null. */
function titleProblem(title: string, others: readonly NotepadNotebook[]): string | null {
  // The order matters: a blank title also has no word character, but gets its own message.
  if (!title) return 'ai_notepad_rename_notebook_blank';
  if (!hasWordCharacter(title)) return 'ai_notepad_new_notebook_needs_words';
  if (title.length > maxNotebookTitleChars)
    return fillTemplate('ai_notepad_rename_notebook_too_long', { max: maxNotebookTitleChars });
  if (others.some((other) => sameNotebookTitle(other.title, title)))
    return fillTemplate('ai_notepad_new_notebook_duplicate', { title });
  return null;
}

/** Notebooks can only be changed on the server, so this shows a toast and returns false while offline. */
const canChange = (): AppThunk<boolean> => (_dispatch, getState) => {
  // Only an explicit false counts as offline. While the state is still unknown, changes are
  // allowed.
  const isOnline = getState().navigation.isOnline !== false;
  if (!isOnline) showToast('ai_notepad_notebook_offline', 'error');
  return isOnline;
};

/**
 * Writes the list as the store holds it now, so it has to be dispatched after the final change to
 * that list.
 */
const cacheShownNotebooks = (): AppThunk => (dispatch, getState) =>
  void dispatch(cacheNotebooks(selectNotebooks(getState()).items));

/**
 * Resolves to false without a toast if the notebook is unknown or its title stays the same. Typing
 * " Big  Plans " for "Big Plans" is such a case, because the spaces are collapsed first.
 */
export const renameNotebookAsync =
  (notebookId: Id, typed: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const { items } = selectNotebooks(getState());
    const notebook = items.find(isNotebook(notebookId));
    const title = collapseSpaces(typed);
    if (!notebook || title === notebook.title) return false;
    // The notebook itself is left out of the comparison. Otherwise changing only the case, from
    // "plans" to "Plans", would be refused as a duplicate.
    const problem = titleProblem(
      title,
      items.filter((other) => other !== notebook),
    );
    if (problem) showToast(problem, 'error');
    // The connection is checked only for a valid title, so the user gets one toast and not two.
    if (problem || !dispatch(canChange())) return false;
    dispatch(notebookRenamed({ notebookId, title }));
    try {
      const renamed = await aiNotepadService.renameNotebook(getState().auth.sessionId, notebookId, title);
      // Throwing sends an empty answer through the same undo and toast as a failed request.
      if (!renamed) throw new AiNotepadApiError('unknown_error', 'renameNotebook: no notebook');
      // The server has renamed the notebook, so the result is true even though the store is left
      // alone.
      if (!stillSignedIn()) return true;
      // Shows the new name again, because an outdated list may have arrived meanwhile and restored the old one.
      dispatch(notebookRenamed({ notebookId, title: renamed.title }));
      dispatch(cacheShownNotebooks());
      return true;
    } catch (failure) {
      log.error('[aiNotepad/renameNotebook]', failure);
      if (!stillSignedIn()) return false;
      const shown = selectNotebooks(getState()).items.find(isNotebook(notebookId));
      // Restores the old title only if the attempted one is still shown. If another title has
      // arrived meanwhile, it stays.
      if (shown?.title === title) dispatch(notebookRenamed({ notebookId, title: notebook.title }));
      // Each entry pairs the error codes or HTTP status of a refusal with the message for it. The
      // last argument of `failureText` covers the rest.
      const refusals = [
        [['notebook_not_found', 404], 'ai_notepad_notebook_gone'],
        [['forbidden', 403], 'ai_notepad_rename_notebook_forbidden'],
        [['taken', 'duplicate'], 'ai_notepad_rename_notebook_taken'],
      ] as const;
      showToast(failureText(failure, refusals, 'ai_notepad_rename_notebook_failed'), 'error');
      return false;
    }
  };

/**
 * Zero, one and several kept notes have separate messages, and only the last one includes the
 * number.
 */
function deletedText(notebook: string, count: number): string {
  if (!count) return fillTemplate('ai_notepad_notebook_deleted', { notebook });
  if (count === 1) return fillTemplate('ai_notepad_notebook_deleted_notes_kept_one', { notebook });
  return fillTemplate('ai_notepad_notebook_deleted_notes_kept', { notebook, count });
}

/** Deletes a notebook but keeps its notes. */
export const deleteNotebookAsync =
  (notebookId: Id): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const { items } = selectNotebooks(getState());
    const at = items.findIndex(isNotebook(notebookId));
    // For an unknown notebook `at` is -1, which gives undefined here and ends the thunk below.
    const notebook = items[at];
    if (!notebook || !dispatch(canChange())) return false;
    // Collected before the removal, because the undo needs to know which notes were in the
    // notebook. Notes without a notebook compare as an empty string.
    const meetingIds = getState()
      .aiNotepad.meetings.byId.rows()
      .filter((meeting) => String(meeting.notebook_id ?? meeting.notebook?.id ?? '') === String(notebookId))
      .map(({ id }) => id);
    dispatch(notebookRemoved({ notebookId }));
    try {
      const { unfiledNotes } = await aiNotepadService.deleteNotebook(getState().auth.sessionId, notebookId);
      if (!stillSignedIn()) return true;
      // Removes the notebook again, because a list that was loaded meanwhile may have restored it.
      dispatch(notebookRemoved({ notebookId }));
      // Prefers the server's count of unfiled notes, then the count known before the deletion,
      // then zero.
      showToast(deletedText(notebook.title, unfiledNotes ?? notebook.noteCount ?? 0), 'success');
      dispatch(cacheShownNotebooks());
      return true;
    } catch (failure) {
      log.error('[aiNotepad/deleteNotebook]', failure);
      if (!stillSignedIn()) return false;
      // Puts the notebook back at its old position and passes on the notes that belonged to it.
      dispatch(notebookRestored({ notebook, at, meetingIds }));
      const refusals = [
        [['forbidden', 403], 'ai_notepad_delete_notebook_forbidden'],
        [['notebook_not_found', 404], 'ai_notepad_notebook_gone'],
      ] as const;
      showToast(failureText(failure, refusals, 'ai_notepad_delete_notebook_failed'), 'error');
      return false;
    }
  };
