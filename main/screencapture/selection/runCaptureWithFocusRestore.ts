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
  /** The asking window must not be in the picture. */
  hideSender?: boolean;
  settleAfterHideMs?: number;
  /** What is captured goes on to an editor window, which must not find the main one raised over it. */
  expectsHandoff?: boolean;
  /** A step of a capture that has begun already: the focus may be nowhere after the step before it. */
  isStep?: boolean;
}

export function isAppFrontmost(): Promise<boolean> {
  return frontmostIsSelf(() => BrowserWindow.getFocusedWindow() !== null);
}

/** Runs a capture, and leaves the person where they were: in the client, or in the program that they captured. */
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
    if (hidden && !hidden.isDestroyed()) await showAgain(hidden, isCompleted);
    releaseFocusGuard();
    repairDock();
  }
}

/** A dialog that was left open would stand in the picture, and begin a second capture beside this one. */
async function putDialogAway(): Promise<void> {
  if (!captureDialog.getWindow()) return;
  captureDialog.close();
  await wait(DIALOG_GONE_MS);
}

async function showAgain(win: BrowserWindow, isCompleted: boolean): Promise<void> {
  traceWindowRaise('capture:restore-hidden-sender', win);
  const mayTakeFocus = !isCompleted && (await isAppFrontmost());
  if (win.isDestroyed()) return;
  if (!mayTakeFocus) return win.showInactive();
  win.show();
  win.focus();
}

/** Ending a selection without an area is an answer, not a failure. */
export async function nullIfCancelled<Result>(capture: () => Promise<Result>): Promise<Result | null> {
  try {
    return await capture();
  } catch (error) {
    if (isAreaCaptureCancelled(error)) return null;
    throw error;
  }
}
