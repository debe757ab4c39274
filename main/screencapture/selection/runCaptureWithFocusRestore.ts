import { setTimeout as wait } from 'node:timers/promises';
import { app, BrowserWindow } from 'electron';
import { isAreaCaptureCancelled } from '../../../common/captureValues';
import { traceWindowRaise } from '../../diagnostics/windowRaiseTrace';
import { hostLog } from '../../hostLog';
import { repairDock } from '../../sideWindows/repairDock';
import { captureDialog } from '../dialog/captureDialog';
import { armCaptureHandoff, setCaptureBeganOnScreen } from '../focus/captureFocus';
import { frontmostIsSelf } from '../focus/frontmostApp';
import { releaseFocusGuard } from '../stills/focusGuard';

const DIALOG_GONE_MS = 300;

interface Options {
  /** Hides the requesting window, so that it isn't captured. */
  hideSender?: boolean;
  settleAfterHideMs?: number;
  /** True when the capture will open in an editor, which the main window must not cover. */
  expectsHandoff?: boolean;
  /**
   * True for a later step of a capture, such as the area selection after the settings dialog. Only the first step
   * stores whether this app was in front when the capture began.
   */
  isStep?: boolean;
}

export function isAppFrontmost(): Promise<boolean> {
  return frontmostIsSelf(() => BrowserWindow.getFocusedWindow() !== null);
}

/**
 * Runs a capture. If the requesting window was hidden for it, shows this window again afterwards, without taking the
 * keyboard focus from another program.
 */
export async function runCaptureWithFocusRestore<Result>(
  win: BrowserWindow | null | undefined,
  capture: () => Promise<Result>,
  { hideSender = false, settleAfterHideMs, expectsHandoff = false, isStep = false }: Options = {},
): Promise<Result> {
  const wasVisible = !!win && !win.isDestroyed() && win.isVisible();
  const isFrontmost = await isAppFrontmost();
  if (!isStep) setCaptureBeganOnScreen(isFrontmost);
  hostLog.info('[screencapture] capture begins', {
    isFrontmost,
    window: win?.id ?? null,
    visible: wasVisible,
    minimized: !!win && !win.isDestroyed() && win.isMinimized(),
    appHidden: process.platform === 'darwin' ? app.isHidden() : null,
  });
  const hidden = hideSender && wasVisible ? win : null;
  let isCompleted = false;
  try {
    await putDialogAway();
    if (hidden) {
      hidden.hide();
      if (settleAfterHideMs) await wait(settleAfterHideMs);
    }
    const result = await capture();
    isCompleted = true;
    if (expectsHandoff) armCaptureHandoff();
    return result;
  } finally {
    // When the area selection closes, another program gets the focus. So, except on macOS, the app counts as being in
    // front if it was when the capture began.
    if (hidden) showAgain(hidden, !isCompleted && (await frontmostIsSelf(() => isFrontmost)));
    releaseFocusGuard();
    repairDock();
  }
}

/** Closes an open capture dialog, which would otherwise be in the screenshot and could start a second capture. */
async function putDialogAway(): Promise<void> {
  if (!captureDialog.getWindow()) return;
  captureDialog.close();
  await wait(DIALOG_GONE_MS);
}

function showAgain(win: BrowserWindow, isFocusAllowed: boolean): void {
  if (win.isDestroyed()) return;
  traceWindowRaise('capture:restore-hidden-sender', win);
  if (isFocusAllowed) {
    win.show();
    win.focus();
  } else win.showInactive();
}

/** Runs a capture. Returns null when the user cancels it, and throws all other errors. */
export async function nullIfCancelled<Result>(capture: () => Promise<Result>): Promise<Result | null> {
  try {
    return await capture();
  } catch (error) {
    if (isAreaCaptureCancelled(error)) return null;
    throw error;
  }
}
