/*
 * Offers the updater to the rest of the app as one small object, and brings the update panel into
 * view when a check is requested through it. `isRevealPending` carries a request over the loading
 * of the page: `reveal` sets it, and `showPendingUpdatePanel` uses it up.
 */
import type { UpdateState } from '../../common/updateState';
import { requestCheck } from './requestCheck';
import { restartToUpdate } from './restartToUpdate';
import { updaterHost } from './updaterHost';
import { getUpdateState, subscribeUpdateState } from './updateState';

export interface UpdateControls {
  check(): void;
  restart(): Promise<boolean>;
  getState(): UpdateState;
  subscribe(listener: (state: UpdateState) => void): () => void;
}

let isRevealPending = false;

function showPanel(): void {
  const win = updaterHost.getMainWindow();
  if (win && !win.isDestroyed()) win.webContents.send('updates:show');
}

/** Shows the update panel in the main page. If the page is still loading, the panel appears afterwards. */
function reveal(): void {
  updaterHost.showMainWindow('updates:check-for-updates');
  const page = updaterHost.getMainWindow()?.webContents;
  if (!page || page.isDestroyed() || page.isLoading() || page.isCrashed()) isRevealPending = true;
  else showPanel();
}

export function showPendingUpdatePanel(): void {
  if (!isRevealPending) return;
  isRevealPending = false;
  // The handler that calls this still has to return the state to the page, so the panel message is
  // sent afterwards.
  setImmediate(showPanel);
}

export const updateControls: UpdateControls = {
  check() {
    // The panel is requested before the check begins, so the user can follow its phases.
    reveal();
    void requestCheck();
  },
  restart: () => restartToUpdate(),
  getState: getUpdateState,
  subscribe: subscribeUpdateState,
};
