/*
 * Runs the windows of a scrolling capture: a floating bar with the controls and, if there is a
 * region, a frame around it. Commands travel from the bar through `onAction` to the page, and
 * progress travels from the caller through `showStatus` to the bar. A session ends when its owner
 * calls `end`, or through `cancel` when the user, a closed window or a failed load stops it. Both
 * ways meet in `end`, which takes effect once, removes windows and listeners, and settles `done`.
 */
import { app, type BrowserWindow, type IpcMainEvent, ipcMain, screen, type WebContents } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import type { Area, ScrollCaptureRequest, ScrollCommand, ScrollStatus } from '../../../common/captureRecords';
import { hostLog } from '../../hostLog';
import { cutToFrame, roundWindowCorners } from '../../sideWindows/cutToShape';
import { resolveCaptureBridgePath } from '../../sideWindows/resolveCaptureBridgePath';
import { isScrollCommand } from '../payloadChecks';
import { registerGlobalEscape } from '../stills/registerGlobalEscape';
import { createFloatingPanel } from '../windows/createFloatingPanel';
import { FRAME_BORDER, FRAME_DISTANCE, framePage } from '../windows/framePage';
import { onRequesterGone } from '../windows/onRequesterGone';
import { placeScrollControlBar } from './placeScrollControlBar';
import { scrollControlPage } from './scrollControlPage';

/**
 * Used both to place the bar and to size its window, so the two can't disagree.
 */
const BAR = { width: 480, height: 70 };
const BAR_RADIUS = 12;
const SHOW_AGAIN_MS = 50;

export interface ScrollCapture {
  /** Resolves when the capture has ended: true when it is complete, false when it was cancelled. */
  done: Promise<boolean>;
  /**
   * Closes the windows and resolves `done`. Only the first call counts. Unlike a cancellation from
   * inside, it sends no command to the page.
   */
  end(finished: boolean): void;
  showStatus(status: ScrollStatus): void;
}

/** Shows the controls of a scrolling capture, and a frame around the region to capture. */
export function runScrollCapture(
  page: WebContents,
  region: Area | null,
  labels: ScrollCaptureRequest['labels'],
  status: ScrollStatus,
): ScrollCapture {
  return new ScrollSession(page, region, labels, status);
}

class ScrollSession implements ScrollCapture {
  readonly done: Promise<boolean>;
  /**
   * A placeholder for the type checker. The promise in the constructor replaces it at once, before
   * anything can end the session.
   */
  private settle: (finished: boolean) => void = () => {};
  private readonly bar: BrowserWindow;
  private readonly frame: BrowserWindow | null;
  private readonly releaseEscape: (() => void) | null;
  private stopWatchingPage = () => {};
  private isLoaded = false;
  private isEnded = false;

  constructor(
    private readonly page: WebContents,
    region: Area | null,
    labels: ScrollCaptureRequest['labels'],
    private status: ScrollStatus,
  ) {
    this.done = new Promise((resolve) => {
      this.settle = resolve;
    });
    this.bar = createBar(region, labels.title);
    this.frame = region && createFrame(region);
    // The result can be null. The capture then goes on without the shortcut, and the bar can still
    // cancel it.
    this.releaseEscape = registerGlobalEscape(() => this.cancel('Escape'));
    // Listening starts before the pages load, so a requester that disappears during loading also
    // cancels the capture.
    this.listen();
    // A frame that fails to load is ignored, because it only marks the region. Without the bar the
    // user would have no controls, so that failure cancels the capture.
    void this.frame?.loadURL(framePage(labels.title)).catch(() => {});
    this.bar.loadURL(scrollControlPage(labels)).then(this.onBarLoaded, () => this.cancel('the bar did not load'));
  }

  private listen(): void {
    // The handlers are arrow functions kept in fields, so `stopListening` can pass the same
    // function to `off`. A new function there would remove nothing.
    ipcMain.on(channels.scrollControlAction, this.onAction);
    app.on('did-resign-active', this.keepInSight);
    this.stopWatchingPage = onRequesterGone(this.page, () => this.cancel('the window that asked for it went away'));
    this.bar.on('closed', () => this.cancel('the bar was closed'));
  }

  private stopListening(): void {
    ipcMain.off(channels.scrollControlAction, this.onAction);
    app.off('did-resign-active', this.keepInSight);
    this.stopWatchingPage();
  }

  private onBarLoaded = (): void => {
    // The session may end while the bar is loading. Its windows are destroyed by then, and using
    // them would throw.
    if (this.isEnded) return;
    // Must be set before `showStatus`, which sends nothing until the bar is loaded.
    this.isLoaded = true;
    this.showStatus(this.status);
    // The windows appear without taking the focus, so the app that the user wants to scroll keeps
    // it.
    this.frame?.showInactive();
    this.bar.showInactive();
  };

  private onAction = ({ sender }: IpcMainEvent, action: unknown): void => {
    // Messages from every page arrive on this channel, so only those from this session's own bar
    // are accepted.
    if (this.isEnded || sender !== this.bar.webContents || !isScrollCommand(action)) return;
    if (action === 'cancel') this.cancel('button');
    else this.tell(action);
  };

  /**
   * macOS hides the frame and the control bar when the user switches to another app. This function shows them again.
   */
  private keepInSight = (): void => {
    setTimeout(() => {
      // Checked again because the session may have ended during the wait.
      if (this.isEnded) return;
      for (const win of [this.frame, this.bar]) if (win && !win.isVisible()) win.showInactive();
    }, SHOW_AGAIN_MS);
  };

  private tell(command: ScrollCommand): void {
    // The page may be gone already, since its disappearance is one of the reasons to cancel.
    if (!this.page.isDestroyed()) this.page.send(channels.scrollCaptureCommand, command);
  }

  private cancel(reason: string): void {
    if (this.isEnded) return;
    hostLog.info('[screencapture:scroll] cancelled', reason);
    this.tell('cancel');
    this.end(false);
  }

  end(finished: boolean): void {
    if (this.isEnded) return;
    // Set before the windows are destroyed: destroying the bar fires `closed`, which calls
    // `cancel` again, and that call must do nothing.
    this.isEnded = true;
    this.releaseEscape?.();
    this.stopListening();
    for (const win of [this.frame, this.bar]) if (win && !win.isDestroyed()) win.destroy();
    // Comes last, so whoever waits for `done` finds the windows gone.
    this.settle(finished);
  }

  showStatus(status: ScrollStatus): void {
    // Kept even when it can't be sent yet, so that `onBarLoaded` can deliver the latest status.
    this.status = status;
    if (this.isLoaded && !this.isEnded) this.bar.webContents.send(channels.scrollControlStatus, status);
  }
}

function createBar(region: Area | null, title: string): BrowserWindow {
  // Without a region, the bar goes to the display with the mouse pointer.
  const display = region
    ? screen.getDisplayMatching(wholePoints(region))
    : screen.getDisplayNearestPoint(screen.getCursorScreenPoint());
  const place = placeScrollControlBar(region, display.workArea, BAR);
  const bar = createFloatingPanel(
    { ...place, ...BAR },
    {
      title,
      acceptFirstMouse: true,
      webPreferences: {
        preload: resolveCaptureBridgePath('scrollControl.js'),
        contextIsolation: true,
        nodeIntegration: false,
        sandbox: true,
        backgroundThrottling: false,
      },
    },
  );
  roundWindowCorners(bar, BAR_RADIUS);
  return bar;
}

function createFrame(region: Area): BrowserWindow {
  const { x, y, width, height } = wholePoints(region);
  const out = FRAME_DISTANCE;
  const bounds = { x: x - out, y: y - out, width: width + 2 * out, height: height + 2 * out };
  // A region that fills the display needs a frame larger than the screen, which macOS would
  // otherwise shrink.
  const frame = createFloatingPanel(bounds, { focusable: false, enableLargerThanScreen: true });
  // Clicks and scrolling must pass through the frame to the window beneath it.
  frame.setIgnoreMouseEvents(true);
  cutToFrame(frame, FRAME_BORDER);
  return frame;
}

/**
 * Electron expects whole numbers for bounds, while a region can have fractions: x 10.4 becomes 10
 * and width 99.5 becomes 100.
 */
const wholePoints = ({ x, y, width, height }: Area) => ({
  x: Math.round(x),
  y: Math.round(y),
  width: Math.round(width),
  height: Math.round(height),
});
