import { z } from 'zod';
import { lastingStorage } from '../foundation/session/lastingStorage';
import { selectAccountKey, whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { numberOrText, text } from '../server/apiSchemas/schemaParts';
import { type TaskInput, taskComposerClosed, taskComposerOpened } from './tasksSlice';

const KeptTask = z.object({
  draft: z.object({
    title: text,
    description: text,
    roomId: numberOrText.nullable(),
    messageId: numberOrText.nullable(),
  }),
  /**
   * The same key is sent after a restart. If the task was already created, but the response was lost, the server then
   * creates no second task.
   */
  idempotencyKey: text,
  input: z.object({ title: text, description: text, dueOn: text, dueTime: text, priority: text, category: text }),
});

const keyOf = (account: string | null) => `taskDraft:${account}`;

/** Stores the form, so that the same user can continue after a restart. */
export const keepTask =
  (input: TaskInput): AppThunk =>
  (_dispatch, getState) => {
    const { draft, idempotencyKey } = getState().tasks.composer;
    try {
      lastingStorage.setItem(keyOf(selectAccountKey(getState())), JSON.stringify({ draft, idempotencyKey, input }));
    } catch {
      // If storing fails, the text is still in the dialog, but would be lost at a restart.
    }
  };

/** Closes the dialog and deletes the stored form. */
export const closeTaskComposer = (): AppThunk => (dispatch, getState) => {
  lastingStorage.removeItem(keyOf(selectAccountKey(getState())));
  dispatch(taskComposerClosed());
};

/** Opens an unfinished task again after a restart. */
export const reopenKeptTask = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  await lastingStorage.restored();
  if (!stillSignedIn() || getState().tasks.composer.open) return;
  const kept = lastingStorage.getItem(keyOf(selectAccountKey(getState())));
  const task = kept ? KeptTask.safeParse(JSON.parse(kept)).data : undefined;
  if (task) dispatch(taskComposerOpened(task));
};
