/*
 * Lets a renderer start, update and end a scrolling capture, one at a time. `begin` answers as
 * soon as the capture has started, while the run goes on; status messages then go to the active
 * capture, and the end request waits until the run is over. `isRunning` is set from the request
 * on, but `activeScrollCapture` only after the area has been selected.
 */
import { BrowserWindow, type WebContents } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import type { ScrollCaptureRequest, SelectedArea } from '../../../common/captureRecords';
import { AREA_CAPTURE_CANCELLED, isAreaCaptureCancelled } from '../../../common/captureValues';
import { handleCapture, noPayload, onCapture } from '../captureHost';
import { isScrollCaptureRequest, isScrollStatus } from '../payloadChecks';
import { runCaptureWithFocusRestore } from '../selection/runCaptureWithFocusRestore';
import { lastSelectedArea, selectArea } from '../selection/selectArea';
import { ensureAppVisibleForOverlay } from '../stills/ensureAppVisibleForOverlay';
import { runScrollCapture, type ScrollCapture } from './runScrollCapture';

const SETTLE_MS = 300;

/**
 * `null` means that the user cancelled before the capture started. An `area` of null means that
 * the capture started with a target other than a region.
 */
type BeginResult = { area: SelectedArea | null } | null;

let isRunning = false;
/**
 * The running scrolling capture. `run` resolves when the capture has ended and the hidden app window is visible again.
 */
let activeScrollCapture: { capture: ScrollCapture; run: Promise<unknown> } | null = null;

/** True when `win` is the window that the user wants to capture, so that it must not be hidden. */
function isSameWindow(win: BrowserWindow | null, sourceId: string | undefined): boolean {
  // Compares only the middle part of ids such as `window:1234:0`, here `1234`, so a different last
  // part doesn't prevent a match.
  const id = sourceId?.split(':')[1];
  return !!win && !!id && win.getMediaSourceId().split(':')[1] === id;
}

async function begin(request: ScrollCaptureRequest, page: WebContents): Promise<BeginResult> {
  // Nothing is awaited between this check and the assignment below, so two requests can't both get
  // through.
  if (isRunning) throw new Error('A scrolling capture is already running');
  isRunning = true;
  const win = BrowserWindow.fromWebContents(page);
  const hideSender = request.hideAppWindow === true && !isSameWindow(win, request.sourceId);
  return new Promise((resolve, reject) => {
    const run = runCaptureWithFocusRestore(
      win,
      async () => {
        const area = request.target === 'region' ? await selectArea() : null;
        ensureAppVisibleForOverlay('scroll-capture');
        // For a target other than a region, `area` is null, so the capture gets null and not what
        // `lastSelectedArea` still holds.
        const capture = runScrollCapture(page, area && lastSelectedArea(), request.labels, request.status);
        activeScrollCapture = { capture, run: ended };
        resolve({ area });
        // Keeps the run open until the capture ends. A falsy result is turned into the
        // cancellation error, so that `runCaptureWithFocusRestore` sees a cancelled capture and
        // not a successful one.
        if (!(await capture.done)) throw new Error(AREA_CAPTURE_CANCELLED);
      },
      { expectsHandoff: true, settleAfterHideMs: SETTLE_MS, hideSender },
    );
    // Once the capture has started, `resolve` and `reject` do nothing, because `begin` has already resolved.
    const ended = run
      .catch((error) => (isAreaCaptureCancelled(error) ? resolve(null) : reject(error)))
      .finally(() => {
        // Runs after success, cancellation and failure alike. Otherwise, one failed capture would
        // block all later ones.
        isRunning = false;
        activeScrollCapture = null;
      });
  });
}

export function installScrollHandlers(): void {
  handleCapture(
    channels.scrollCaptureBegin,
    isScrollCaptureRequest,
    'Invalid scrolling capture request payload',
    (request, { sender }) => begin(request, sender),
  );
  onCapture(channels.scrollCaptureStatus, isScrollStatus, (status) => activeScrollCapture?.capture.showStatus(status));
  handleCapture(
    channels.scrollCaptureEnd,
    noPayload as (value: unknown) => value is { finished?: unknown } | undefined,
    '',
    async (request) => {
      const active = activeScrollCapture;
      // The payload's field has an unknown type, so only exactly `true` counts as finished.
      // Without an active capture, nothing is ended and the request resolves at once.
      active?.capture.end(request?.finished === true);
      // This doesn't throw when the capture fails, because `begin` has already caught the errors
      // of the run.
      await active?.run;
    },
  );
}
