import { globalShortcut } from 'electron';
import { hostLog } from '../../hostLog';

const KEY = 'Escape';

/**
 * Calls `cancel` on Escape, whichever program has the focus. Returns a function that releases the key, or null if
 * another program owns it.
 */
export function registerGlobalEscape(cancel: () => void): (() => void) | null {
  const onEscape = () => {
    hostLog.info('[screencapture] global Escape fired — cancelling the selection');
    try {
      cancel();
    } catch (error) {
      hostLog.warn('[screencapture] cancelling by the global Escape failed', error);
    }
  };
  try {
    if (!globalShortcut.register(KEY, onEscape)) {
      hostLog.warn(
        '[screencapture] global Escape NOT registered (owned by another app) — keeping cancel-on-focus-loss as the fallback dismissal',
      );
      return null;
    }
  } catch (error) {
    hostLog.warn('[screencapture] registering the global Escape failed', error);
    return null;
  }
  return () => {
    try {
      globalShortcut.unregister(KEY);
    } catch {
      // Electron throws while the app quits, but releases the key anyway.
    }
  };
}
