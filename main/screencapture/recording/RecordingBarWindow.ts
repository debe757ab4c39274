/*
 * Shows, places and closes the one floating window with the recording controls. `show` reuses the
 * window while it exists and creates it otherwise, and the single instance exported at the end
 * remembers the window and whether it was moved. A bar that closes without `hide` ends the
 * recording through a stop command, unless the app is quitting.
 */
import { type BrowserWindow, type Display, type Rectangle, screen } from 'electron';
import type { RecordingBarRequest } from '../../../common/captureRecords';
import { traceWindowRaise } from '../../diagnostics/windowRaiseTrace';
import { hostLog } from '../../hostLog';
import { createFloatingWindow } from '../../sideWindows/createFloatingWindow';
import { roundWindowCorners } from '../../sideWindows/cutToShape';
import { loadSidePage } from '../../sideWindows/loadSidePage';
import { repairDock } from '../../sideWindows/repairDock';
import { hostState } from '../../startup/hostState';
import { keepAlwaysOnTop } from '../windows/keepAlwaysOnTop';
import { placeRecordingBar, RECORDING_BAR } from './placeRecordingBar';
import { dispatchRecordingCommand } from './recordingTransport';

const RADIUS = 12;

/** The window with the controls of a running recording. */
class RecordingBarWindow {
  private window: BrowserWindow | null = null;
  /** True when the user has moved the bar. From then on, it is no longer placed automatically. */
  private isMoved = false;

  getWindow(): BrowserWindow | null {
    return this.window && !this.window.isDestroyed() ? this.window : null;
  }

  hasWindow = (): boolean => this.getWindow() !== null;

  /**
   * The bounds of a display take precedence over a recorded area, and the primary display is the
   * fallback. An area with a width or height of 0 counts as no area.
   */
  resolveTargetDisplay({ displayBounds, captureRect }: RecordingBarRequest): Display {
    if (displayBounds) {
      const { x, y, width, height } = displayBounds;
      const centre = { x: Math.round(x) + Math.round(width / 2), y: Math.round(y) + Math.round(height / 2) };
      return screen.getDisplayNearestPoint(centre);
    }
    if (captureRect && captureRect.width > 0 && captureRect.height > 0) {
      const { x, y, width, height } = captureRect;
      const area = { x: Math.round(x), y: Math.round(y), width: Math.round(width), height: Math.round(height) };
      return screen.getDisplayMatching(area);
    }
    return screen.getPrimaryDisplay();
  }

  show(request: RecordingBarRequest): BrowserWindow {
    const area = request.displayBounds ?? this.resolveTargetDisplay(request).bounds;
    const bounds = { ...placeRecordingBar(request, area), ...RECORDING_BAR };
    const existing = this.getWindow();
    if (!existing) return this.create(bounds);
    // A new request can bring another area, so a bar that was not moved follows it, even while it
    // is visible.
    if (!this.isMoved) existing.setBounds(bounds);
    if (!existing.isVisible()) {
      traceWindowRaise('capture:recording-bar:show(existing)', existing);
      existing.show();
    }
    return existing;
  }

  private create(bounds: Rectangle): BrowserWindow {
    repairDock();
    const win = createFloatingWindow({
      bounds,
      title: 'Recording Controls',
      hasShadow: true,
      bridge: 'recordingBar.js',
    });
    this.window = win;
    this.isMoved = false;
    keepAlwaysOnTop(win, { protect: true });
    roundWindowCorners(win, RADIUS);
    win.once('move', () => {
      this.isMoved = true;
    });
    win.once('closed', () => {
      // After `hide`, `window` is already null, so the event ends here and sends no command. The
      // test also keeps a late event of an old window from clearing the reference to a newer one.
      if (this.window !== win) return;
      this.forget();
      // The user has closed the bar. The recording stops, because without the bar it would continue unnoticed.
      if (!hostState.isQuitting) dispatchRecordingCommand('stop');
    });
    // The window is shown when its page has been drawn for the first time, so that no empty frame
    // appears.
    win.once('ready-to-show', () => {
      if (win.isDestroyed()) return;
      traceWindowRaise('capture:recording-bar:show(ready-to-show)', win);
      win.show();
    });
    loadSidePage(win, 'recording-bar').catch((error) => {
      if (!win.isDestroyed()) hostLog.error('[screencapture] the recording bar did not load', error);
    });
    return win;
  }

  private forget(): void {
    this.window = null;
    this.isMoved = false;
  }

  hide(): void {
    const win = this.getWindow();
    // This must come before `close()`. Otherwise the `closed` listener would still find its window
    // here, take the call for a close by the user and send 'stop'.
    this.forget();
    win?.close();
    repairDock();
  }
}

export const recordingBarWindow = new RecordingBarWindow();
