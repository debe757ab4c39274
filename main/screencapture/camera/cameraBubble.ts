/*
 * Shows the live camera in a small floating window, either as a round bubble or as a preview with
 * slightly rounded corners. Requests from pages arrive through the handlers installed at the end,
 * which work out the area and call `showCameraBubble`. The single `bubble` variable holds the open
 * window, and showing a new one closes the old one first. Once the preview's page reports the size
 * of the camera image, `fitToCamera` resizes the window to match.
 */
import { type BrowserWindow, type Rectangle, type Size, screen } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import type { Area, CameraBubbleRequest } from '../../../common/captureRecords';
import { traceWindowRaise } from '../../diagnostics/windowRaiseTrace';
import { stackOf } from '../../guarded';
import { hostLog } from '../../hostLog';
import { hostTranslator } from '../../hostTranslator';
import { createFloatingWindow } from '../../sideWindows/createFloatingWindow';
import { roundWindowCorners } from '../../sideWindows/cutToShape';
import { loadSidePage } from '../../sideWindows/loadSidePage';
import { repairDock } from '../../sideWindows/repairDock';
import { fromWindow, handleCapture, noPayload, onCapture } from '../captureHost';
import { isCameraBubbleRequest, isCameraBubbleSize } from '../payloadChecks';
import { recordingControlsBounds } from '../recording/recordingTransport';
import { findFreePosition } from '../windows/findFreePosition';
import { keepAlwaysOnTop } from '../windows/keepAlwaysOnTop';
import { logPage } from '../windows/logPage';
import { type BubbleVariant, cameraBubbleBounds, isUsableSize } from './cameraBubbleBounds';

const TAG = '[screencapture:cameraBubble]';
const PREVIEW_RADIUS = 10;

interface Bubble {
  window: BrowserWindow;
  area: Area | null;
  variant: BubbleVariant;
}

let bubble: Bubble | null = null;

/**
 * Opens a window with the live camera image during a recording. Chromium shows no permission prompt, because
 * `handlePermissionRequests` lets our own pages use the camera.
 */
function showCameraBubble(deviceId: string, area: Area | null, variant: BubbleVariant): void {
  hostLog.info(`${TAG} show requested`, { deviceId: deviceId || '(default)', area, variant });
  hideCameraBubble();
  const bounds = cameraBubbleBounds(area, variant);
  // Only the round bubble has to keep clear of the recording controls. The preview is placed
  // without obstacles.
  const controls = variant === 'bubble' && recordingControlsBounds();
  const within = area ?? screen.getPrimaryDisplay().workArea;
  const window = createWindow(findFreePosition(bounds, controls ? [controls] : [], within), variant);
  const shown: Bubble = { window, area, variant };
  bubble = shown;
  keepAlwaysOnTop(window);
  cutToForm(shown);
  // The previous window may report `closed` only after a new one has been stored. The comparison
  // keeps it from clearing the new entry.
  window.once('closed', () => {
    if (bubble === shown) bubble = null;
  });
  logPage(window, TAG);
  const query = { device: deviceId, shape: variant === 'preview' ? 'rect' : 'circle' };
  const texts = { unavailable: hostTranslator.__('capture_camera_unavailable') };
  hostLog.info(`${TAG} loading (file)`, query);
  // Whichever comes first, this event or the end of loading, shows the window. `reveal` ignores
  // the second call.
  window.once('ready-to-show', () => reveal(window, 'ready-to-show'));
  loadSidePage(window, 'camera-bubble', { ...query, ...texts }).then(
    () => reveal(window, 'did-finish-load'),
    (error) => hostLog.error(`${TAG} loadFile failed`, stackOf(error)),
  );
}

const createWindow = (bounds: Rectangle, variant: BubbleVariant): BrowserWindow =>
  createFloatingWindow({
    bounds,
    title: variant === 'preview' ? 'Camera preview' : 'Camera',
    hasShadow: variant === 'preview',
    bridge: 'cameraBubble.js',
  });

function cutToForm({ window, variant }: Bubble): void {
  // Half the width as radius makes a circle if the window is square: 200 by 200 gives a radius of
  // 100.
  roundWindowCorners(window, variant === 'preview' ? PREVIEW_RADIUS : window.getBounds().width / 2);
}

function reveal(window: BrowserWindow, cause: string): void {
  if (window.isDestroyed() || window.isVisible()) return;
  hostLog.info(`${TAG} revealing bubble`, { cause, bounds: window.getBounds() });
  traceWindowRaise('capture:camera-bubble:show', window);
  window.showInactive();
  window.setAlwaysOnTop(true, 'screen-saver', 1);
}

export function hideCameraBubble(): void {
  const open = bubble;
  // Cleared before closing, so that nothing uses the old window while it goes away.
  bubble = null;
  if (open && !open.window.isDestroyed()) {
    open.window.hide();
    open.window.close();
  }
  repairDock();
}

/** Gives the camera preview the aspect ratio of the camera, so that it has no black bars. */
function fitToCamera(reported: Size): void {
  if (bubble?.variant !== 'preview') return;
  if (!isUsableSize(reported)) {
    hostLog.info(`${TAG} ignoring an unusable reported size`, reported);
    return;
  }
  const { window, area, variant } = bubble;
  const bounds = cameraBubbleBounds(area, variant, reported);
  const now = window.getBounds();
  // A repeated report of the same size ends here, without moving the window or cutting its corners
  // again.
  if ((['x', 'y', 'width', 'height'] as const).every((side) => now[side] === bounds[side])) return;
  const ratio = (reported.width / reported.height).toFixed(4);
  hostLog.info(`${TAG} matching the preview to the camera frame`, { reported, ratio, bounds });
  window.setBounds(bounds);
  // The corners were cut for the old size, so they must be cut again after resizing.
  cutToForm(bubble);
}

/**
 * Returns the area in which the camera window is placed. Null if the display is unknown, so that the primary display is
 * used.
 */
function targetArea({ displayId, region }: CameraBubbleRequest): Area | null {
  if (displayId === undefined) return null;
  // Electron's display IDs are numbers, but the request has a string.
  const display = screen.getAllDisplays().find(({ id }) => String(id) === displayId);
  if (!display) {
    hostLog.warn(`${TAG} unknown displayId, using the primary display`, displayId);
    return null;
  }
  const { bounds, workArea } = display;
  // A region is relative to its display. With a display that starts at x = 1920, a region at x =
  // 100 becomes 2020 on the whole desktop. `workArea` already uses desktop coordinates.
  return region ? { ...region, x: region.x + bounds.x, y: region.y + bounds.y } : workArea;
}

export function installCameraBubbleHandlers(): void {
  handleCapture(
    channels.showCameraBubble,
    (_value): _value is unknown => true,
    '',
    (payload) => {
      // A malformed request isn't refused but treated as empty, which opens a round bubble with
      // the default camera on the primary display. The defaults for `displayId` and `region` below
      // are only for the log, as `targetArea` reads the request itself.
      const request = isCameraBubbleRequest(payload) ? payload : {};
      const { deviceId = '', displayId = '(primary)', region = '(full screen)', variant = 'bubble' } = request;
      const area = targetArea(request);
      const facts = { deviceId: deviceId || '(default)', displayId, region, variant, area };
      hostLog.info(`${TAG} IPC show-camera-bubble`, facts);
      try {
        showCameraBubble(deviceId, area, variant);
      } catch (error) {
        hostLog.error(`${TAG} showCameraBubbleWindow threw`, stackOf(error));
        // Logged here with its stack, then passed on so that `handleCapture` learns of the failure
        // too.
        throw error;
      }
    },
  );
  handleCapture(channels.hideCameraBubble, noPayload, '', () => {
    hostLog.info(`${TAG} IPC hide-camera-bubble`);
    hideCameraBubble();
  });
  // The sender rule gets a function rather than a window, because `bubble` changes with each
  // request.
  onCapture(
    channels.cameraBubbleSize,
    (_value): _value is unknown => true,
    (size) => {
      if (isCameraBubbleSize(size)) fitToCamera(size);
      else hostLog.warn(`${TAG} ignoring a malformed size report`, size);
    },
    fromWindow(() => bubble?.window),
  );
}
