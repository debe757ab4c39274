/*
 * On macOS, makes other visible windows of this app unfocusable for a while, and focusable again
 * on release. At most one guard exists at a time, and it ends when a caller releases it or its
 * timer runs out. Releasing without a guard does nothing.
 */
import { BrowserWindow } from 'electron';
import { traceWindowRaise } from '../../diagnostics/windowRaiseTrace';
import { hostLog } from '../../hostLog';
import { frontmostApp } from '../focus/frontmostApp';

const LONGEST_GUARD_MS = 5000;

let guard: { windows: BrowserWindow[]; timer: NodeJS.Timeout } | null = null;

/**
 * Keeps this app's windows from taking the keyboard focus when the selection closes. Otherwise, macOS would put one of
 * them in front of the program that is being captured.
 */
export async function engageFocusGuard(except: ReadonlySet<BrowserWindow>): Promise<number> {
  if (process.platform !== 'darwin' || guard) return 0;
  const front = await frontmostApp();
  // The guard is checked again, because another call may have engaged one during the wait.
  if (guard || !front || front.pid === process.pid) return 0;
  // Windows that already can't be focused are left out, because the release would make them
  // focusable.
  const windows = BrowserWindow.getAllWindows().filter(
    (win) => !win.isDestroyed() && !except.has(win) && win.isVisible() && win.isFocusable(),
  );
  if (windows.length === 0) return 0;
  for (const win of windows) win.setFocusable(false);
  const timer = setTimeout(() => {
    hostLog.warn('[screencapture] focus guard released by timeout');
    releaseFocusGuard();
  }, LONGEST_GUARD_MS);
  guard = { windows, timer };
  hostLog.info('[screencapture] focus guard engaged', { windows: windows.length, frontmost: front.pid });
  traceWindowRaise('capture:focus-guard:engage', null, { windows: windows.length });
  return windows.length;
}

export function releaseFocusGuard(): void {
  if (!guard) return;
  const { windows, timer } = guard;
  guard = null;
  clearTimeout(timer);
  for (const win of windows) if (!win.isDestroyed()) win.setFocusable(true);
  traceWindowRaise('capture:focus-guard:release');
}
