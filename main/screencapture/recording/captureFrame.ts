import type { BrowserWindow } from 'electron';
import { cutToFrame } from '../../sideWindows/cutToShape';
import { lastSelectedArea } from '../selection/selectArea';
import { createFloatingPanel } from '../windows/createFloatingPanel';
import { FRAME_BORDER, FRAME_DISTANCE, framePage } from '../windows/framePage';

let frame: BrowserWindow | null = null;

/** Shows a frame around the selected area while it is being recorded. */
export function showCaptureFrame(): void {
  const area = lastSelectedArea();
  if (!area) return;
  hideCaptureFrame();
  // Linux can't exclude a window from a recording, so the frame is drawn outside the area.
  const outside = process.platform === 'linux' ? FRAME_DISTANCE : 0;
  const bounds = {
    x: Math.round(area.x) - outside,
    y: Math.round(area.y) - outside,
    width: Math.round(area.width) + 2 * outside,
    height: Math.round(area.height) + 2 * outside,
  };
  const win = createFloatingPanel(bounds, { movable: false, focusable: false, enableLargerThanScreen: true });
  frame = win;
  win.setIgnoreMouseEvents(true);
  cutToFrame(win, FRAME_BORDER);
  win.once('ready-to-show', () => win.showInactive());
  win.once('closed', () => {
    if (frame === win) frame = null;
  });
  void win.loadURL(framePage('Capture Area Frame')).catch(() => {});
}

export function hideCaptureFrame(): void {
  if (frame && !frame.isDestroyed()) frame.close();
  frame = null;
}
