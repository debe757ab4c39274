import type { UpdateFailure, UpdateState } from '../../common/updateState';
import { hostLog } from '../hostLog';
import { NO_PROGRESS, showProgress, updaterHost } from './updaterHost';

type Listener = (state: UpdateState, previous: UpdateState) => void;

let state: UpdateState = {
  phase: 'idle',
  policy: 'off',
  currentVersion: '0.0.0',
  channel: null,
  availableVersion: null,
  progress: null,
  error: null,
  held: false,
  lastCheckedAt: null,
  requiredVersion: null,
};
const listeners = new Set<Listener>();

export const getUpdateState = (): UpdateState => state;

export function subscribeUpdateState(listener: Listener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

function sendStateToPage(): void {
  const win = updaterHost.getMainWindow();
  try {
    if (win && !win.isDestroyed()) win.webContents.send('updates:state', state);
  } catch (error) {
    hostLog.warn('[autoUpdater] could not send the update state', error);
  }
}

/** All changes of the update state must use this function, because it informs the page and the menus. */
export function setUpdateState(changes: Partial<UpdateState>): void {
  const previous = state;
  state = { ...state, ...changes };
  sendStateToPage();
  for (const listener of [...listeners]) {
    try {
      listener(state, previous);
    } catch (error) {
      hostLog.error('[autoUpdater] state listener threw', error);
    }
  }
}

export function failUpdate(error: UpdateFailure): void {
  hostLog.warn(`[autoUpdater] ${error}`);
  showProgress(NO_PROGRESS);
  setUpdateState({ phase: 'error', error, progress: null });
}
