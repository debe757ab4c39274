import type { AppThunk } from '../foundation/store/store';
import { type TaskDraft, taskComposerOpened } from '../foundation/store/tasksSlice';
import { newTaskIdempotencyKey } from './newTaskIdempotencyKey';

/** Asks for the rest of a task. */
export const openTaskComposer =
  (draft: TaskDraft): AppThunk =>
  (dispatch) => {
    dispatch(taskComposerOpened({ draft, idempotencyKey: newTaskIdempotencyKey() }));
  };
