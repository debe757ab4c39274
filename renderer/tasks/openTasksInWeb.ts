import { selectDomain, selectSessionId } from '../auth/authSelectors';
import type { AppThunk } from '../foundation/store/store';
import { openTenantWebPage } from '../links/openLink';

const MY_TASKS = '/apps/tasks/my_tasks';

/** Opens a task, or the list of tasks, on the company's web site. */
export const openTasksInWeb =
  (path?: string | null): AppThunk =>
  (_dispatch, getState) => {
    openTenantWebPage(path ?? MY_TASKS, selectDomain(getState()), selectSessionId(getState()));
  };
