/*
 * Completes the action item that belongs to a task, given only the task's ID. The item is taken
 * from the store or else searched for on the server, then put into the store and marked as done.
 * The session is checked again after the waits, and a change gives `failed`.
 */
import { myActionItemPages } from '../aiNotepad/actionItems/loadActionItems';
import { markItemDoneAsync } from '../aiNotepad/actionItems/markItemDoneAsync';
import { myActionItemReceived } from '../aiNotepad/aiNotepadSlice';
import type { NotepadActionItem } from '../aiNotepad/records/actionItemRecords';
import { selectSessionId } from '../auth/authSelectors';
import { log } from '../foundation/log/log';
import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { refreshHomePart } from '../home/loadHomePart';
import { findTaskActionItem, isOfTask, isTaskActionItemDone } from './taskActionItems';

/**
 * `failed` also covers a missing or changed session.
 */
export type MarkDoneResult = 'done' | 'not_found' | 'failed';

async function readTaskItem(token: string, taskId: number): Promise<NotepadActionItem | undefined> {
  // Leaves the loop at the first match, so the remaining pages aren't read.
  for await (const page of myActionItemPages(token)) {
    const found = page.find((item) => isOfTask(item, taskId));
    if (found) return found;
  }
  return undefined;
}

/**
 * Marks a task from somebody's notes as done, by completing the action item that belongs to the task. Never rejects.
 */
export const markTaskNoticeDone =
  (taskId: number): AppThunk<Promise<MarkDoneResult>> =>
  async (dispatch, getState) => {
    const token = selectSessionId(getState());
    if (!token) return 'failed';
    const stillSignedIn = whileSignedIn(getState);
    try {
      // The server is asked only if the store doesn't have the item.
      const item = findTaskActionItem(getState(), taskId) ?? (await readTaskItem(token, taskId));
      if (!stillSignedIn()) return 'failed';
      if (!item) {
        log.warn('[tasks/notepad] no action item for task', taskId);
        return 'not_found';
      }
      // Done even for a completed item, so that cards which look the task up in the store can show
      // it as done.
      dispatch(myActionItemReceived({ item }));
      // Nothing is sent for an item that is already complete.
      if (isTaskActionItemDone(item)) return 'done';
      await dispatch(markItemDoneAsync(item));
      if (!stillSignedIn()) return 'failed';
      // The Today page lists the same action item, so its list is loaded again.
      dispatch(refreshHomePart('actions'));
      return 'done';
    } catch (failure) {
      log.error('[tasks/notepad] mark done failed', failure);
      return 'failed';
    }
  };
