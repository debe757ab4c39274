/*
 * Fetches the task settings from the server and puts them into the store under the names that the
 * app uses. The outcome is dispatched as loaded, unsupported or failed, unless the session has
 * changed meanwhile.
 */
import { selectSessionId } from '../auth/authSelectors';
import { log } from '../foundation/log/log';
import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { isMissing } from '../server/isMissingOrForbidden';
import { tasksService } from './tasksService';
import { tasksConfigFailed, tasksConfigLoaded, tasksConfigRequested, tasksConfigUnsupported } from './tasksSlice';

const TAG = '[tasks/config]';

/** Loads the company's settings for tasks. It never rejects. */
export const loadTasksConfig = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const token = selectSessionId(getState());
  // Keeps a second request from starting while one is running.
  if (!token || getState().tasks.configStatus === 'loading') return;
  // Taken before the request, so that an answer for an earlier session can't end up in the store
  // of the next one.
  const stillSignedIn = whileSignedIn(getState);
  dispatch(tasksConfigRequested());
  try {
    const config = await tasksService.config(token);
    if (!stillSignedIn()) return;
    dispatch(
      tasksConfigLoaded({
        enabled: config.enabled,
        canCreate: config.can_create,
        priorityEnabled: config.priority_enabled,
        priorities: config.priorities,
        categories: config.categories,
      }),
    );
  } catch (failure) {
    if (!stillSignedIn()) return;
    // A server without this endpoint is an expected case, so it gets its own status and no warning
    // in the log.
    if (isMissing(failure)) {
      log.info(`${TAG} server has no tasks endpoint — "Create a task" stays hidden`);
      dispatch(tasksConfigUnsupported());
      return;
    }
    log.warn(TAG, failure);
    dispatch(tasksConfigFailed());
  }
};
