import { app } from 'electron';
import { traceWindowRaise } from '../../diagnostics/windowRaiseTrace';
import { hostLog } from '../../hostLog';

type Reason = 'area-selection-overlay' | 'scroll-capture' | 'capture-dialog' | 'recording-overlay';

/**
 * Shows this app again if it is hidden, because macOS would otherwise hide the overlay too. Returns true if the app was
 * hidden.
 */
export function ensureAppVisibleForOverlay(reason: Reason): boolean {
  if (process.platform !== 'darwin' || !app.isHidden()) return false;
  hostLog.info('[screencapture] un-hiding the app so an overlay can appear', { reason });
  traceWindowRaise('capture:ensureAppVisibleForOverlay', null, { reason });
  app.focus({ steal: true });
  return true;
}
