/*
 * Covers a display with a frameless window and, once recording starts, turns the same window into
 * the control bar. Actions from its page arrive over one IPC channel: cancelling ends the overlay,
 * starting moves it from ready to recording, and the rest are forwarded as commands to the page
 * that owns the recording. Cancelling, a failed load, a lost owner, a closed window and a stop or
 * discard command lead to end(), which does its work once. The caller's promise settles with
 * whichever comes first, the start or the end.
 */
import { BrowserWindow, type Display, type IpcMainEvent, ipcMain, type Rectangle, screen, webContents } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import type { Area, RecordingCommand } from '../../../common/captureRecords';
import { traceWindowRaise } from '../../diagnostics/windowRaiseTrace';
import { hostLog } from '../../hostLog';
import { hostTranslator } from '../../hostTranslator';
import { roundWindowCorners } from '../../sideWindows/cutToShape';
import { resolveCaptureBridgePath } from '../../sideWindows/resolveCaptureBridgePath';
import { hostState } from '../../startup/hostState';
import { preloadEditorWindow } from '../editor/createEditorWindow';
import { armCaptureHandoff } from '../focus/captureFocus';
import { isRecordingOverlayAction } from '../payloadChecks';
import { lastSelectedArea } from '../selection/selectArea';
import { canShowNotice, showNotice } from '../showNotice';
import { captureBackdrops } from '../stills/captureBackdrops';
import { ensureAppVisibleForOverlay } from '../stills/ensureAppVisibleForOverlay';
import { canUseTransparency } from '../windows/canUseTransparency';
import { makeRoomForControls } from '../windows/cornerWindows';
import { keepAlwaysOnTop } from '../windows/keepAlwaysOnTop';
import { onRequesterGone } from '../windows/onRequesterGone';
import { hideCameraAndFrame } from './hideCameraAndFrame';
import { placeOverlayBar } from './placeOverlayBar';
import { recordingOverlayPage } from './recordingOverlayPage';
import { claimRecordingTransport, releaseRecordingTransport } from './recordingTransport';

const BAR_RADIUS = 16;

type Mode = 'fullscreen' | 'custom';

const wholePoints = ({ x, y, width, height }: Area): Rectangle => ({
  x: Math.round(x),
  y: Math.round(y),
  width: Math.round(width),
  height: Math.round(height),
});

/**
 * A selected area decides the display by itself. Without one, the display id counts only in
 * fullscreen mode, and an id that matches no connected display falls back to the primary one.
 */
function targetDisplay(area: Area | null, mode: Mode, displayId: string | undefined): Display {
  if (area) return screen.getDisplayMatching(wholePoints(area));
  // Display ids are numbers in Electron but arrive here as text, so they are compared as strings.
  const named = mode === 'fullscreen' && screen.getAllDisplays().find(({ id }) => String(id) === displayId);
  return named || screen.getPrimaryDisplay();
}

/**
 * Covers a display until the user starts the recording, then shrinks to a bar of controls. Resolves to false if the
 * user cancels.
 */
export async function showRecordingOverlay(
  mode: Mode,
  ownerId: number,
  autoStart: boolean,
  displayId?: string,
): Promise<boolean> {
  const area = mode === 'custom' ? lastSelectedArea() : null;
  const display = targetDisplay(area, mode, displayId);
  // The still is awaited before the overlay's window exists. With autoStart there is no waiting
  // phase to show it in, so none is requested.
  const still = autoStart ? undefined : (await captureBackdrops())?.get(String(display.id));
  return new Promise((resolve, reject) => {
    try {
      // With neither an area nor a display id, the overlay still needs a display to sit on, but
      // that display isn't recorded.
      const isDisplayChosen = area !== null || displayId !== undefined;
      const overlay = new RecordingOverlay(display, area, ownerId, resolve, isDisplayChosen);
      overlay.load(autoStart, still?.image.toDataURL());
    } catch (error) {
      reject(error);
    }
  });
}

class RecordingOverlay {
  private readonly window: BrowserWindow;
  private readonly stopWatchingOwner: () => void;
  private phase: 'ready' | 'recording' = 'ready';
  /**
   * Set at the start of end(). Callbacks that may arrive later, such as the page load or the
   * closed event, check it before they act.
   */
  private isEnded = false;

  constructor(
    private readonly display: Display,
    private readonly area: Area | null,
    private readonly ownerId: number,
    /**
     * Called with true when the recording starts, and with false when the user cancels it. Later calls have no effect.
     */
    private readonly onResult: (started: boolean) => void,
    /** True when this display is recorded. False when only the camera is recorded. */
    private readonly isDisplayRecorded: boolean,
  ) {
    ensureAppVisibleForOverlay('recording-overlay');
    const isMac = process.platform === 'darwin';
    // On macOS the window is created hidden and then shown without taking focus. Elsewhere it is
    // visible at once only if transparency can be used; otherwise it stays hidden until appear()
    // runs after the page has loaded.
    this.window = new BrowserWindow({
      ...display.bounds,
      frame: false,
      transparent: true,
      resizable: false,
      movable: true,
      alwaysOnTop: true,
      hasShadow: false,
      fullscreenable: false,
      enableLargerThanScreen: true,
      show: !isMac && canUseTransparency(),
      ...(isMac ? { type: 'panel' } : { skipTaskbar: true }),
      webPreferences: {
        preload: resolveCaptureBridgePath('recordingOverlay.js'),
        contextIsolation: true,
        nodeIntegration: false,
        sandbox: true,
        backgroundThrottling: false,
      },
    });
    keepAlwaysOnTop(this.window);
    if (isMac) {
      traceWindowRaise('capture:recording-overlay:show', this.window);
      this.window.showInactive();
    }
    // The handlers are arrow function fields, so `this` stays bound and end() can remove the very
    // same function objects.
    ipcMain.on(channels.recordingOverlayAction, this.onAction);
    this.window.on('closed', this.onClosed);
    const owner = webContents.fromId(ownerId);
    // The overlay closes when the recording page has closed, crashed or navigated away, or when the user has signed
    // out.
    this.stopWatchingOwner = owner ? onRequesterGone(owner, this.end) : () => {};
  }

  load(autoStart: boolean, still: string | undefined): void {
    const origin = this.window.getContentBounds();
    // The area is in screen coordinates, but the page draws relative to its own window. With the
    // window at x = 1920, an area at x = 2000 becomes x = 80 in the page.
    const region = this.area && { ...this.area, x: this.area.x - origin.x, y: this.area.y - origin.y };
    this.window
      .loadURL(recordingOverlayPage({ region, autoStart }))
      .then(async () => {
        // JSON.stringify turns the data URL into a quoted string literal for the script. Awaiting
        // the call puts the frozen frame in place before the window is brought forward.
        if (still) await this.window.webContents.executeJavaScript(`showFrozenFrame(${JSON.stringify(still)})`);
        // The overlay may have ended while the page was loading, and a closed window can't be
        // shown.
        if (!this.isEnded) this.appear();
      })
      .catch((error) => {
        // Closing the window can interrupt the load and cause a rejection here. That isn't worth
        // an error in the log.
        if (this.isEnded) return;
        hostLog.error('[screencapture] the recording overlay did not load', error);
        this.end();
      });
  }

  private appear(): void {
    if (!this.window.isVisible()) this.window.show();
    this.window.focus();
  }

  private onAction = ({ sender }: IpcMainEvent, action: unknown): void => {
    // ipcMain receives messages on this channel from whichever page sends them, so only those of
    // this overlay's own page count, and only if the action is a known one.
    if (this.isEnded || sender !== this.window.webContents || !isRecordingOverlayAction(action)) return;
    if (action === 'cancel') this.end();
    else if (action === 'start') this.start();
    else this.command(action);
  };

  private start(): void {
    // A second start must not claim the transport or add the display listener again.
    if (this.phase === 'recording') return;
    this.phase = 'recording';
    // From now on, `recordingTransport` watches the recording page, so the overlay needn't.
    this.stopWatchingOwner();
    // `command` can be passed on without its object because it is an arrow function field.
    const { window: overlayWindow, ownerId, command } = this;
    const removeControls = () => {
      this.end();
      hideCameraAndFrame();
    };
    claimRecordingTransport({ surface: 'overlay', ownerId, overlayWindow, command, removeControls });
    // If only the camera is recorded, losing the display under the bar doesn't stop the recording.
    if (this.isDisplayRecorded) screen.on('display-removed', this.onDisplayRemoved);
    // Asks the system to leave this window out of screen captures, so that the controls don't
    // appear in the recording.
    overlayWindow.setContentProtection(true);
    overlayWindow.setBounds(placeOverlayBar(this.recordedRegion(), this.display.bounds));
    roundWindowCorners(overlayWindow, BAR_RADIUS);
    makeRoomForControls();
    // Runs last, so the transport is claimed and the bar is in place before the caller continues.
    this.onResult(true);
  }

  /** Returns the recorded area, relative to the top left corner of the display. */
  private recordedRegion(): Area {
    // For a display at x = 1920, y = 0, an area at x = 2120, y = 100 becomes x = 200, y = 100.
    // Without an area, the region is the whole display, starting at 0, 0.
    const { x, y, width, height } = this.display.bounds;
    return this.area ? { ...this.area, x: this.area.x - x, y: this.area.y - y } : { x: 0, y: 0, width, height };
  }

  private command = (command: RecordingCommand): void => {
    const owner = webContents.fromId(this.ownerId);
    // The owner may have gone since the recording started. The command is then dropped, but stop
    // and discard still close the overlay below.
    if (owner && !owner.isDestroyed()) owner.send(channels.recordingOverlayCommand, command);
    // Other commands leave the overlay open, because the recording isn't over.
    if (command !== 'stop' && command !== 'discard') return;
    armCaptureHandoff();
    this.end();
    // Only a stopped recording goes on to the editor. A discarded one needs no editor window.
    if (command === 'stop') preloadEditorWindow();
  };

  /** Stops the recording when its display is removed. Otherwise, it would only repeat the last frame. */
  private onDisplayRemoved = (_event: unknown, { id }: Display): void => {
    // The event is sent for every removed display, not just the recorded one.
    if (id !== this.display.id) return;
    hostLog.info('[screencapture] the recorded display is gone — stopping', { displayId: id });
    this.command('stop');
    if (canShowNotice()) showNotice({ title: hostTranslator.__('clips_picture_lost'), body: '', onClick: () => {} });
  };

  /**
   * Called when the window has closed. If the user has closed it during a recording, the recording stops, because
   * without the controls it would continue unnoticed.
   */
  private onClosed = (): void => {
    // When end() closes the window itself, `isEnded` is already true, so no stop command is sent.
    // While the app is quitting, only the cleanup runs.
    if (this.phase === 'recording' && !this.isEnded && !hostState.isQuitting) this.command('stop');
    else this.end();
  };

  private end = (): void => {
    if (this.isEnded) return;
    // Must be set before the window closes, because closing leads to onClosed, which calls end()
    // again.
    this.isEnded = true;
    ipcMain.off(channels.recordingOverlayAction, this.onAction);
    // Has no effect if the listener was never added, as when the user cancels before the start.
    screen.off('display-removed', this.onDisplayRemoved);
    this.stopWatchingOwner();
    releaseRecordingTransport('overlay');
    if (!this.window.isDestroyed()) this.window.close();
    // After a start, the promise has already settled with true, so this false changes nothing.
    this.onResult(false);
  };
}
