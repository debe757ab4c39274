/*
 * Provides the panel's actions for taking screenshots and opening saved captures. The captures
 * hand a `produce` callback to `runStillCapture`, which handles the busy state, errors and the
 * editor. Capturing a window takes two steps: `openWindowPicker` opens the dialog with a prefixed
 * request id, and `windowPicked` later reads that prefix to choose between a normal and a
 * scrolling capture. The refs in `controls` carry the origin of the capture and the lock for area
 * captures across renders.
 */
import { detectPlatform } from '../../../../common/accelerators';
import type { PermissionStatus } from '../../../../common/captureRecords';
import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import { translator } from '../../../foundation/text/translator';
import { isPermissionMissing } from '../../../recorder/recorderChecks';
import type { Recording } from '../../../recorder/service/recorderRecords';
import { nativeCaptureEnabled } from '../../capturePreferences';
import { largestScreenSize } from '../../context/captureSources';
import { runPageScrollCapture, type ScrollTarget } from '../../scroll/runPageScrollCapture';
import type { LocalCapture } from '../localCaptures';
import type { CaptureOrigin, ClipsPanelControls } from '../useClipsPanelControls';
import { grabWindowFrame } from './grabWindowFrame';
import {
  copyCapturePath,
  openCloudImage,
  openLocalImage,
  openLocalVideo,
  pasteFromClipboard,
  revealCapture,
} from './openSavedCaptures';
import { runStillCapture, stillFailureText } from './runStillCapture';
import { scrollTexts } from './scrollTexts';

/**
 * Marks picker requests that are meant for a scrolling capture. The prefix of another kind of
 * picker request must not begin with this text.
 */
const SCROLL_PREFIX = 'winscroll';

/**
 * The padding keeps the random part at six characters: 0.5 is `0.i` in base 36, which leaves `i`
 * and becomes `i00000`.
 */
export const newRequestId = (prefix: string): string =>
  `${prefix}-${Date.now()}-${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`;

async function readScreenPermission(): Promise<PermissionStatus> {
  try {
    return await platform.screencapture.getScreenCapturePermissionStatus();
  } catch (failure) {
    log.error('[Clips] reading the screen permission failed', failure);
    // If the status can't be read, the capture is tried anyway, and any failure is then reported
    // by the capture itself.
    return 'granted';
  }
}

export function useStillCaptures(controls: ClipsPanelControls) {
  const { engine, setError, showPanelError, launchedFromOutside, areaStarting } = controls;
  const { screens, selectedScreenSourceId } = engine;
  const host = platform.screencapture;
  const sourceId = selectedScreenSourceId || screens[0]?.id;
  const maxSize = largestScreenSize(screens);
  const sayNoScreen = () => showPanelError(translator.__('clips_no_screen_source'));
  // Records the origin and returns the options to spread into the request. For `shortcut` this is
  // `false`, which adds nothing, so the app's window isn't asked to hide.
  const noteOrigin = (origin: CaptureOrigin) => {
    launchedFromOutside.current = origin === 'shortcut';
    return origin === 'panel' && { hideAppWindow: true };
  };

  async function captureFullScreen(origin: CaptureOrigin): Promise<void> {
    const hiding = noteOrigin(origin);
    if (!sourceId) return sayNoScreen();
    await runStillCapture(controls, 'screen', () => host.captureScreen({ sourceId, ...hiding }));
  }

  async function captureArea(origin: CaptureOrigin): Promise<void> {
    // A ref shows the change at once, even to a second call from the same render. `busy` wouldn't
    // be enough, because `runStillCapture` sets it only after the permission has been read.
    if (areaStarting.current) {
      log.info('[Clips] region capture ignored — one is already starting');
      return;
    }
    areaStarting.current = true;
    try {
      const hiding = noteOrigin(origin);
      if (isPermissionMissing(await readScreenPermission())) return sayNoScreen();
      // Unlike a full-screen capture, this one goes ahead without a known screen, and then leaves
      // `sourceId` out.
      const request = {
        ...(sourceId && { sourceId }),
        ...hiding,
        ...(nativeCaptureEnabled() && { useNativeCapture: true }),
      };
      await runStillCapture(controls, 'region', () => host.captureAreaInteractive(request));
    } finally {
      // Also reached after a missing permission. Otherwise, every later area capture would be
      // ignored.
      areaStarting.current = false;
    }
  }

  async function openWindowPicker(origin: CaptureOrigin, prefix = 'winpick'): Promise<void> {
    noteOrigin(origin);
    setError('');
    // If the user switches to another panel, this one must stay loaded to capture the selected window.
    controls.props.onKeepAlive();
    try {
      await host.openCaptureDialog({ kind: 'window-picker', requestId: newRequestId(prefix) });
    } catch (failure) {
      log.error('[Clips] could not open the window picker', failure);
      showPanelError(stillFailureText(prefix === SCROLL_PREFIX ? 'scrolling' : 'window'));
    }
  }

  const captureWindowStill = (windowId: string) =>
    runStillCapture(controls, 'window', async () => {
      // Kept as functions, so that the second way runs only if the first one fails.
      const ways = [
        () => grabWindowFrame(windowId, maxSize),
        () => host.captureWindow({ sourceId: windowId }),
      ] as const;
      // Takes the screenshot from the window's video stream, or lets the host take it if that fails. On Linux, the host
      // tries first, because the stream would show the mouse pointer.
      const [first, second] = detectPlatform() === 'linux' ? ways.toReversed() : ways;
      try {
        // Without `await`, a rejected promise would leave the `try` block, and the second way
        // would never be used.
        return await first?.();
      } catch (failure) {
        log.error('[Clips] native window capture failed — falling back', failure);
        // If this fails too, the error reaches `runStillCapture`, which shows it in the panel.
        return second?.();
      }
    });

  const captureScrolling = (target: ScrollTarget) => {
    const produce = async () => {
      // Checked inside `produce`, after `runStillCapture` has cleared the old error. The null
      // below then ends the capture quietly, and the message from `sayNoScreen` stays visible.
      if (!isPermissionMissing(await readScreenPermission())) {
        return runPageScrollCapture({ target, hideAppWindow: true, texts: scrollTexts() });
      }
      sayNoScreen();
      return null;
    };
    return runStillCapture(controls, 'scrolling', produce);
  };

  return {
    captureFullScreen,
    captureArea,
    openWindowPicker,
    captureWindowStill,
    captureScrolling,
    windowPicked({ windowId, requestId }: { windowId: string; requestId: string }): Promise<void> {
      // An id such as `winpick-…` leads to a normal screenshot, and `winscroll-…` to a scrolling
      // one.
      if (!requestId.startsWith(SCROLL_PREFIX)) return captureWindowStill(windowId);
      const scaleFactor = window.devicePixelRatio || 1;
      return captureScrolling({ kind: 'window', sourceId: windowId, scaleFactor, maxSize });
    },
    captureScrollingRegion: () => captureScrolling({ kind: 'region', listScreens: () => host.listScreens() }),
    // Only opens the picker. The capture itself starts in `windowPicked`, once a window has been
    // chosen.
    captureScrollingWindow: () => openWindowPicker('panel', SCROLL_PREFIX),
    pasteFromClipboard: () => pasteFromClipboard(controls),
    openLocalImage: (capture: LocalCapture) => openLocalImage(controls, capture),
    openLocalVideo: (capture: LocalCapture, mode?: 'annotate' | 'trim') => openLocalVideo(controls, capture, mode),
    openCloudImage: (recording: Recording) => openCloudImage(controls, recording),
    copyCapturePath,
    revealCapture,
  };
}

export type StillCaptures = ReturnType<typeof useStillCaptures>;
