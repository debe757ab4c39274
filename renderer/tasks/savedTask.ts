import { z } from 'zod';
import { persistentStorage } from '../foundation/session/persistentStorage';
import { selectAccountKey, whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { numberOrText, text } from '../server/apiSchemas/schemaParts';
import { type TaskInput, taskComposerClosed, taskComposerOpened } from './tasksSlice';

const SavedTask = z.object({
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
export const saveTaskForm =
  (input: TaskInput): AppThunk =>
  (_dispatch, getState) => {
    const { draft, idempotencyKey } = getState().tasks.composer;
    try {
      persistentStorage.setItem(keyOf(selectAccountKey(getState())), JSON.stringify({ draft, idempotencyKey, input }));
    } catch {
      // If storing fails, the text is still in the dialog, but would be lost at a restart.
    }
  };

/** Closes the dialog and deletes the stored form. */
export const closeTaskComposer = (): AppThunk => (dispatch, getState) => {
  persistentStorage.removeItem(keyOf(selectAccountKey(getState())));
  dispatch(taskComposerClosed());
};

/** Opens an unfinished task again after a restart. */
export const reopenSavedTask = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  await persistentStorage.restored();
  if (!stillSignedIn() || getState().tasks.composer.open) return;
  const kept = persistentStorage.getItem(keyOf(selectAccountKey(getState())));
  const task = kept ? SavedTask.safeParse(JSON.parse(kept)).data : undefined;
  if (task) dispatch(taskComposerOpened(task));
};
