/*
 * Moves a note between notebooks optimistically. The old notebook and the position in the list are
 * recorded first, then the store changes, then the server is asked. A successful answer replaces
 * the optimistic state, while a failure restores the recorded one if the note is still where this
 * move put it. The promise resolves to true only if the server accepted the move.
 */
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { meetingNotebookChanged, meetingPushed, meetingReturnedToList } from '../aiNotepadSlice';
import { selectMeetingById, selectMeetingIds, selectNotebooks } from '../notepadSelectors';
import { isLocalNoteId } from '../notesCache/noteKeys';
import { sameId } from '../records/sameId';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';
import { notebookIdOf } from '../state/notebookReducers';
import { failureText } from './notebookFailures';
import { loadNotebooksAsync } from './notebookThunks';

const refusals = [
  [['forbidden', 403], 'ai_notepad_move_forbidden'],
  [['notebook_not_found', 404], 'ai_notepad_move_notebook_gone'],
  [['meeting_deleted', 'deleted'], 'ai_notepad_move_deleted'],
] as const;

/**
 * Moves a note into a notebook, or out of one if `notebookId` is null. The change is shown at once, and undone if the
 * server rejects it.
 */
export const moveMeetingToNotebookAsync =
  (meetingId: Id, notebookId: Id | null): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const meeting = selectMeetingById(getState(), meetingId);
    // Moving a note to where it already is sends no request and shows no toast.
    if (!meeting || sameId(notebookIdOf(meeting), notebookId)) return false;
    const isOnline = getState().navigation.isOnline !== false;
    // A note with a local ID can't be moved on the server yet, so it is refused even with a
    // connection, with a message of its own.
    if (isLocalNoteId(meetingId) || !isOnline) {
      showToast(isOnline ? 'ai_notepad_move_needs_sync' : 'ai_notepad_move_offline', 'error');
      return false;
    }
    // Must be read before the dispatch below, which overwrites the notebook in the store.
    const left = { notebookId: notebookIdOf(meeting), notebookName: meeting.notebook?.name };
    // This is -1 if the note isn't in the current list, and then the undo skips the list.
    const place = selectMeetingIds(getState()).findIndex((id) => sameId(id, meetingId));
    const target = selectNotebooks(getState()).items.find(({ id }) => notebookId !== null && sameId(id, notebookId));
    dispatch(meetingNotebookChanged({ meetingId, notebookId, notebookName: target?.title }));
    try {
      const moved = await aiNotepadService.moveMeetingToNotebook(getState().auth.sessionId, meetingId, notebookId);
      // An empty answer is treated as a failure, so the move is undone in the catch block.
      if (!moved) throw new AiNotepadApiError('unknown_error', 'moveMeetingToNotebook: no meeting');
      if (!stillSignedIn()) return true;
      // Keeps the ID in the form the store already uses, whatever form the server sends.
      dispatch(meetingPushed({ meeting: { ...moved, id: meeting.id }, created: false }));
    } catch (failure) {
      log.error('[aiNotepad/moveMeetingToNotebook]', failure);
      if (!stillSignedIn()) return false;
      // Undoes the move, unless somebody else has moved the note to yet another notebook meanwhile.
      const now = selectMeetingById(getState(), meetingId);
      // For a move from A to B, the undo runs only while the note is still in B. If it is in C by
      // now, it stays there.
      if (now && sameId(notebookIdOf(now), notebookId)) {
        dispatch(meetingNotebookChanged({ meetingId, ...left }));
        // Restoring the notebook alone would not bring back the position, so the note is also
        // returned to its old index.
        if (place >= 0) dispatch(meetingReturnedToList({ meetingId: meeting.id, at: place }));
      }
      showToast(failureText(failure, refusals, 'ai_notepad_move_failed'), 'error');
      return false;
    }
    const text = target
      ? fillTemplate('ai_notepad_moved_to_notebook', { notebook: target.title })
      : 'ai_notepad_moved_out_of_notebook';
    showToast(text, 'success');
    // Reloads the notebooks in the background, so the result of the move doesn't wait for them.
    void dispatch(loadNotebooksAsync());
    return true;
  };
