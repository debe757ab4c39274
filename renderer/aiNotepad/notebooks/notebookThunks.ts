import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { notebookCreated, notebooksLoaded, notebooksUnavailable } from '../aiNotepadSlice';
import { selectNotebooks } from '../notepadSelectors';
import { cacheNotebooks } from '../notesCache/cacheThunks';
import { hasWordCharacter, sameNotebookTitle } from '../noteText/noteTitles';
import type { NotepadNotebook } from '../records/notebookRecords';
import { aiNotepadService } from '../service/aiNotepadService';
import { sendOnce } from '../service/sendOnce';

let [lastAsked, lastShown] = [0, 0];

export const loadNotebooksAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  const asked = ++lastAsked;
  const notebooks = await aiNotepadService.listNotebooks(getState().auth.sessionId);
  // Responses can arrive in the wrong order, so a list that was requested before the shown one is ignored.
  if (!stillSignedIn() || asked < lastShown) return;
  if (!notebooks) {
    dispatch(notebooksUnavailable());
    return;
  }
  lastShown = asked;
  dispatch(notebooksLoaded({ notebooks }));
  await dispatch(cacheNotebooks(notebooks));
};

/**
 * Returns null when the notebook can't be created, for example because its title is taken. Rejects when the server
 * doesn't respond. A retry then doesn't create a second notebook.
 */
export const createNotebook =
  (typed: string): AppThunk<Promise<NotepadNotebook | null>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const title = typed.trim();
    if (!hasWordCharacter(title) || getState().navigation.isOnline === false) return null;
    if (selectNotebooks(getState()).items.some((known) => sameNotebookTitle(known.title, title))) return null;
    try {
      const notebook = await sendOnce(['notebook', title], (idempotencyKey) =>
        aiNotepadService.createNotebook(getState().auth.sessionId, { title, idempotencyKey }),
      );
      if (notebook && stillSignedIn()) dispatch(notebookCreated({ notebook }));
      return notebook ?? null;
    } catch (failure) {
      log.error('[thunks.capture/createNotebook]', failure);
      if (!isRefused(failure)) throw failure;
      return null;
    }
  };
