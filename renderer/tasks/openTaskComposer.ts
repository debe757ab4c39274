/*
 * Opens the dialog for a new task with a draft and a fresh idempotency key kept in the store.
 */
import type { AppThunk } from '../foundation/store/store';
import { newTaskIdempotencyKey } from './newTaskIdempotencyKey';
import { type TaskDraft, taskComposerOpened } from './tasksSlice';

export const openTaskComposer =
  (draft: TaskDraft): AppThunk =>
  (dispatch) => {
    dispatch(taskComposerOpened({ draft, idempotencyKey: newTaskIdempotencyKey() }));
  };
