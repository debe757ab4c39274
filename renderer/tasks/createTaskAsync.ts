import { selectSessionId } from '../auth/authSelectors';
import { log } from '../foundation/log/log';
import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { toServerRefusal } from '../server/chatAdapters/failures';
import { repeatUntilKnown } from '../server/lostResponses/sendUntilKnown';
import { loadTasksConfig } from './loadTasksConfig';
import { newTaskIdempotencyKey } from './newTaskIdempotencyKey';
import { closeTaskComposer } from './savedTask';
import { taskNotAllowedCodes } from './taskLabels';
import { type TaskBody, tasksService } from './tasksService';
import { type TaskDraft, type TaskInput, taskCreateFailed, taskCreateStarted } from './tasksSlice';

const TAG = '[tasks/create]';

interface CreatedTask {
  id: number | string;
  /** The task's page on the company's website. */
  urlInApp: string | null;
  /**
   * True when an earlier attempt had already created the task. Changes that the user has made since that attempt are
   * missing in the task.
   */
  isAsFirstSent?: true;
}

function bodyOf(input: TaskInput, draft: TaskDraft | null): TaskBody {
  const { dueOn, dueTime, priority, category } = input;
  const description = input.description.trim();
  const { roomId, messageId } = draft ?? {};
  return {
    title: input.title.trim(),
    ...(description && { description }),
    ...(dueOn && { due_on: dueOn }),
    ...(dueOn && dueTime && { due_time: dueTime }),
    ...(priority && { priority }),
    ...(category && { category }),
    ...(roomId && messageId && { source: { type: 'chat_message', room_id: roomId, message_id: messageId } }),
  };
}

const NOT_ALLOWED = 'create_task_error_not_allowed';

const errorKeyOf = (code: string | null): string => {
  if (taskNotAllowedCodes.includes(code ?? '')) return NOT_ALLOWED;
  if (code === 'invalid_due_date') return 'create_task_error_due_date';
  return code === 'missing_params' ? 'create_task_error_title' : 'create_task_error_generic';
};

/** Creates a task. Returns null after an error, which the dialog shows. */
export const createTaskAsync =
  (input: TaskInput): AppThunk<Promise<CreatedTask | null>> =>
  async (dispatch, getState) => {
    const token = selectSessionId(getState());
    const { submitting, draft, idempotencyKey } = getState().tasks.composer;
    if (!token || submitting || !input.title.trim()) return null;
    const stillSignedIn = whileSignedIn(getState);
    dispatch(taskCreateStarted());
    const key = idempotencyKey ?? newTaskIdempotencyKey();
    try {
      const body = bodyOf(input, draft);
      const { task, warnings } = await repeatUntilKnown({
        tag: TAG,
        send: () => tasksService.create(token, body, key),
        isWanted: stillSignedIn,
      });
      if (!stillSignedIn()) return null;
      if (warnings?.length) log.info(`${TAG} saved with warnings: ${warnings.join(' | ')}`);
      dispatch(closeTaskComposer());
      return { id: task?.id ?? '', urlInApp: typeof task?.url_in_app === 'string' ? task.url_in_app : null };
    } catch (failure) {
      log.error(TAG, failure);
      if (!stillSignedIn()) return null;
      const { code } = toServerRefusal(failure);
      // An earlier attempt has already created the task, but its response was lost. The user has changed the text
      // since, so the server refuses this attempt. The dialog closes, because the task exists.
      if (code === 'idempotency_conflict') {
        dispatch(closeTaskComposer());
        return { id: '', urlInApp: null, isAsFirstSent: true };
      }
      const errorKey = errorKeyOf(code);
      dispatch(taskCreateFailed(errorKey));
      if (errorKey === NOT_ALLOWED) void dispatch(loadTasksConfig());
      return null;
    }
  };
