/*
 * Opens a web page with the current domain and session; a null or missing path falls back to
 * `MY_TASKS`.
 */
import { selectDomain, selectSessionId } from '../auth/authSelectors';
import type { AppThunk } from '../foundation/store/store';
import { openTenantWebPage } from '../links/openLink';

const MY_TASKS = '/apps/tasks/my_tasks';

export const openTasksInWeb =
  (path?: string | null): AppThunk =>
  (_dispatch, getState) => {
    openTenantWebPage(path ?? MY_TASKS, selectDomain(getState()), selectSessionId(getState()));
  };
