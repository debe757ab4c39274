/*
 * Shows the user a dialog for picking a window or video settings, and hands the answer to the
 * caller. `open()` stores the request with its handler and shows it in a new or reused window.
 * Answers from the page, a new request that replaces an open one, and the closing of the window
 * all end in `deliver()`, where `settled` lets only the first answer through. The manager doesn't
 * close the window after an answer, so the handler must call `close()`.
 */
import { app, BrowserWindow } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import type { CaptureDialogAnswer, CaptureDialogRequest } from '../../../common/captureRecords';
import { windowIconPath } from '../../applicationIcons';
import { traceWindowRaise } from '../../diagnostics/windowRaiseTrace';
import { hostLog } from '../../hostLog';
import { hostTranslator } from '../../hostTranslator';
import { loadSidePage } from '../../sideWindows/loadSidePage';
import { resolveCaptureBridgePath } from '../../sideWindows/resolveCaptureBridgePath';
import { withinDisplay } from '../../sideWindows/withinDisplay';
import { resourcesFolder } from '../../startup/hostPaths';
import { ensureAppVisibleForOverlay } from '../stills/ensureAppVisibleForOverlay';
import { logPage } from '../windows/logPage';

/**
 * Also the key type of `looks`, so a kind added to the shared type doesn't compile until it has a
 * size and a title.
 */
type Kind = CaptureDialogRequest['kind'];
type OnResult = (answer: CaptureDialogAnswer) => void;

const TAG = '[screencapture:dialog]';

/** `title` is the key of a translated text. */
const looks: Record<Kind, { width: number; height: number; title: string }> = {
  'window-picker': { width: 960, height: 620, title: 'capture_dialog_select_window' },
  'video-settings': { width: 500, height: 500, title: 'clips_capture_video' },
};

/** Shows one capture dialog at a time. Each request gets exactly one result. */
export class CaptureDialogManager {
  /**
   * May hold a window that is still closing, so code that needs a usable window asks
   * `getWindow()`.
   */
  private window: BrowserWindow | null = null;
  private payload: CaptureDialogRequest | null = null;
  private settled = false;
  private closing = false;
  private onResult: OnResult | null = null;

  /**
   * An arrow function, so that it keeps `this` when it is passed on its own as a handler.
   */
  getPayload = (): CaptureDialogRequest | null => this.payload;

  /** Null while the window is closing, so that the next request opens a new window. */
  getWindow(): BrowserWindow | null {
    return this.window && !this.window.isDestroyed() && !this.closing ? this.window : null;
  }

  open(request: CaptureDialogRequest, onResult: OnResult): void {
    if (this.getWindow() && !this.settled) {
      // Runs the earlier handler before the fields below are overwritten. If that handler calls
      // `close()`, `getWindow()` returns null from then on, so it is asked again below and the new
      // request gets a new window.
      this.deliver({ kind: 'cancel', requestId: this.payload?.requestId ?? request.requestId });
    }
    this.payload = request;
    this.settled = false;
    this.onResult = onResult;
    const win = this.getWindow();
    if (!win) {
      this.create(request);
      return;
    }
    const { width, height } = withinDisplay(looks[request.kind]);
    win.setTitle(hostTranslator.__(looks[request.kind].title));
    win.setContentSize(width, height);
    win.center();
    // The page of a reused window is already there, so the new request is pushed to it. `create()`
    // pushes nothing, and its page can get the request through `getPayload()`.
    win.webContents.send(channels.captureDialogPayloadUpdated, request);
    this.show(win);
    hostLog.info(`${TAG} reused window for ${request.kind}`);
  }

  create(request: CaptureDialogRequest): void {
    // Describes the new window, although the previous one may still be closing.
    this.closing = false;
    const win = new BrowserWindow({
      ...withinDisplay(looks[request.kind]),
      title: hostTranslator.__(looks[request.kind].title),
      useContentSize: true,
      center: true,
      resizable: true,
      minimizable: false,
      maximizable: false,
      fullscreenable: false,
      alwaysOnTop: true,
      icon: windowIconPath(resourcesFolder),
      show: false,
      ...(process.platform === 'darwin' && { type: 'panel' }),
      webPreferences: {
        preload: resolveCaptureBridgePath('captureDialog.js'),
        contextIsolation: true,
        nodeIntegration: false,
        sandbox: true,
        backgroundThrottling: false,
      },
    });
    this.window = win;
    win.removeMenu();
    logPage(win, TAG, `${TAG}:renderer console`);
    // Keeps the translated title, which the title of the loaded page would otherwise replace.
    win.on('page-title-updated', (event) => event.preventDefault());
    win.once('ready-to-show', () => this.show(win));
    win.once('closed', () => this.onClosed(win));
    loadSidePage(win, 'capture-dialog').catch(() => {
      // A failed load needs no handling here, because `logPage` logs it.
    });
    hostLog.info(`${TAG} opened for ${request.kind}`);
  }

  private onClosed(win: BrowserWindow): void {
    // A replaced window can close late. When "b" already has a new window, the end of the window
    // of "a" must not cancel "b".
    if (this.window !== win) return;
    this.window = null;
    this.closing = false;
    // Needs the payload, whose ID must match in `deliver()`, so the payload is cleared afterwards.
    // Has no effect if the request was already answered.
    this.deliver({ kind: 'cancel', requestId: this.payload?.requestId ?? '' });
    this.payload = null;
  }

  private show(win: BrowserWindow): void {
    if (win.isDestroyed()) return;
    traceWindowRaise('capture:dialog:show', win);
    if (process.platform === 'darwin') {
      ensureAppVisibleForOverlay('capture-dialog');
      // Shows the window without giving it the focus, which the `focus()` call below then does.
      win.showInactive();
    } else win.show();
    win.focus();
  }

  deliver(answer: CaptureDialogAnswer): void {
    if (this.settled) return;
    // `settled` stays false here. If "b" is open and an answer for "a" arrives, it is dropped and
    // "b" can still be answered.
    if (this.payload && this.payload.requestId !== answer.requestId) {
      hostLog.info(`${TAG} dropping stale result`, answer.requestId);
      return;
    }
    // Set before the handler runs, because the handler may close the window, and the `closed`
    // event would then deliver a cancellation as well.
    this.settled = true;
    hostLog.info(`${TAG} delivering ${answer.kind}`, answer.requestId);
    const { onResult } = this;
    // Cleared before the call, because the handler may call `open()`, and clearing it later would
    // erase the new handler.
    this.onResult = null;
    attempt('result handler', () => onResult?.(answer));
    attempt('yieldFocusOnClose', () => this.yieldFocusOnClose(answer.kind));
  }

  anyOtherWindowVisible(): boolean {
    // Hidden windows don't count, and neither does the dialog itself, which may still be on
    // screen.
    return BrowserWindow.getAllWindows().some((win) => !win.isDestroyed() && win !== this.window && win.isVisible());
  }

  /**
   * On macOS, hides this app after the dialog, so that the user's previous program comes to the front. The app isn't
   * hidden if another of its windows is visible or about to open.
   */
  yieldFocusOnClose(kind: CaptureDialogAnswer['kind']): void {
    if (process.platform !== 'darwin') return;
    // Tests the kind of the answer, not of the request. A cancelled video settings dialog has the
    // kind "cancel" and can therefore still hide the app.
    if (kind === 'video-settings') {
      hostLog.info(`${TAG} keeping the app on screen — the next overlay is ours`);
      return;
    }
    const otherVisible = this.anyOtherWindowVisible();
    hostLog.info(`${TAG} focus yield`, { kind, otherVisible, hides: !otherVisible });
    if (!otherVisible) app.hide();
  }

  /**
   * Delivers nothing itself. If the request is still unanswered, the `closed` event cancels it
   * through `onClosed()`.
   */
  close(): void {
    if (!this.window || this.window.isDestroyed()) return;
    this.closing = true;
    // The dialog is hidden first, because closing takes time and the next screenshot would contain it.
    this.window.hide();
    this.window.close();
  }
}

/**
 * Logs what `work` throws and carries on, so a failing result handler doesn't prevent the focus
 * step that follows it.
 */
function attempt(what: string, work: () => void): void {
  try {
    work();
  } catch (error) {
    hostLog.warn(`${TAG} ${what} threw:`, error);
  }
}
