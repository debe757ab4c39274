/*
 * Takes a recording from the user's choices to a running state and closes its windows at the end.
 * The controls open and the app is hidden first, then the screen and microphone are resolved
 * against what is connected now, and `page.record` starts the engine. The camera bubble and the
 * frame follow once it runs. A `RecordingWindows` object, shared by these steps, notes what was
 * opened, so that both a normal end and a failed start revert just that.
 */
import type { ScreencaptureNamespace } from '../../../common/bridgeFallbacks';
import type { Area, ScreenSourceInfo, SelectedArea } from '../../../common/captureRecords';
import { log } from '../../foundation/log/log';
import { hasArea, recordingPresetSize, type Size } from '../captureSizes';
import { resolveMicrophoneChoice } from '../devices/resolveMicrophoneChoice';
import type { RecordingOptions } from '../engine/RecordingOptions';
import { pickScreenSource } from './captureSources';
import { RecordingWindows, type SurfaceHost } from './RecordingWindows';
import type { VideoPrefs } from './videoPrefs';

const NO_DISPLAY = 'No display source is available. Refresh sources and try again.';

export interface RecordingChoices extends VideoPrefs {
  /**
   * The list known before the start. It serves to find the display of `selectedScreenSourceId`;
   * the screen itself is picked from a new list.
   */
  screens: readonly ScreenSourceInfo[];
  selectedScreenSourceId: string;
  includeSystemAudio: boolean;
  recordingAreaType: 'fullscreen' | 'custom';
  customAreaRect: SelectedArea | null;
}

export interface RecordingStart {
  /** False if another window shows the recording controls. */
  showBar?: boolean;
  /** True for a recording that was requested outside the panel. The app's window then isn't hidden. */
  keepAppOnScreen?: boolean;
  /** Returns true when another recording starts as soon as this one ends. The app then stays hidden. */
  willRestart?: () => boolean;
  isStopWanted?: RecordingOptions['isStopWanted'];
}

export interface RecordingHost extends SurfaceHost {
  showRecordingBar: ScreencaptureNamespace['showRecordingBar'];
  sendAppToBackground: ScreencaptureNamespace['sendAppToBackground'];
  listScreens: ScreencaptureNamespace['listScreens'];
  sendRecordingBarMicLevel: ScreencaptureNamespace['sendRecordingBarMicLevel'];
  showCameraBubble: ScreencaptureNamespace['showCameraBubble'];
  showCaptureFrame: ScreencaptureNamespace['showCaptureFrame'];
}

/** Functions that the page provides for a recording. */
interface RecordingPage {
  host: RecordingHost;
  listMicrophones: () => Promise<readonly { deviceId: string }[]>;
  availableArea: () => Size;
  record: (options: RecordingOptions) => Promise<void>;
  onScreens: (screens: ScreenSourceInfo[]) => void;
  onSource: (sourceId: string) => void;
  /** Called when the recording ends. `lowering` resolves when all windows that the recording had opened are closed. */
  onLowered: (lowering: Promise<void>) => void;
  onSourceLost: RecordingOptions['onSourceLost'];
  onDiskFull: RecordingOptions['onDiskFull'];
}

const rectOf = ({ x, y, width, height }: Area): Area => ({ x, y, width, height });

/**
 * The camera mode takes precedence over the area type, so an area left over from a screen
 * recording isn't sent with it.
 */
async function showBar({ videoMode, recordingAreaType, customAreaRect }: RecordingChoices, page: RecordingPage) {
  const mode = videoMode === 'camera' ? 'camera' : recordingAreaType;
  const { width, height } = page.availableArea();
  await page.host.showRecordingBar({
    mode,
    ...(mode === 'custom' && hasArea(customAreaRect) && { captureRect: rectOf(customAreaRect as SelectedArea) }),
    ...(hasArea({ width, height }) && { displayBounds: { x: 0, y: 0, width, height } }),
  });
}

/**
 * Lists the screens again and picks one of them. The selected source is first translated to its
 * display through the older list, so the same display is found even if its source ID has changed.
 */
async function chooseScreen(choices: RecordingChoices, page: RecordingPage): Promise<ScreenSourceInfo> {
  const screens = await page.host.listScreens();
  if (!screens.length) throw new Error(NO_DISPLAY);
  page.onScreens(screens);
  const { selectedScreenSourceId: sourceId, customAreaRect } = choices;
  const regionDisplayId = customAreaRect?.displayId;
  const isRegionListed = Boolean(regionDisplayId) && screens.some(({ displayId }) => displayId === regionDisplayId);
  if (regionDisplayId && !isRegionListed) {
    const listed = screens.map(({ displayId }) => displayId);
    log.warn('[Clips] region was drawn on a display with no capture source — falling back', regionDisplayId, listed);
  }
  const displayId = choices.displayId ?? choices.screens.find(({ id }) => id === sourceId)?.displayId;
  const picked = pickScreenSource(screens, { regionDisplayId, displayId, sourceId });
  // When the area decides the display, the selection in the panel stays as the user left it.
  if (!isRegionListed) page.onSource(picked);
  // The cast holds because the list isn't empty and `pickScreenSource` falls back to its first
  // entry, so the picked ID is in the list.
  return screens.find(({ id }) => id === picked) as ScreenSourceInfo;
}

/**
 * Returns an empty string for no microphone. If `old` is saved but only `a` and `default` are
 * connected, the result is `default`. A failure to list devices doesn't stop the recording: the
 * saved choice is tried as it is.
 */
async function chooseMicrophone({ selectedMicrophoneId: choice }: RecordingChoices, page: RecordingPage) {
  if (!choice) return '';
  try {
    const resolved = resolveMicrophoneChoice(choice, await page.listMicrophones());
    if (resolved !== choice) {
      const names: Partial<Record<string, string>> = {
        '': 'no microphone (none connected)',
        default: 'system default',
      };
      const recordingWith = names[resolved] ?? 'first listed microphone';
      log.info('[Clips] saved microphone is not available', { recordingWith });
    }
    return resolved;
  } catch (failure) {
    log.warn('[Clips] listing microphones failed — opening the saved choice', failure);
    return choice;
  }
}

/**
 * Doesn't wait for the bubble, so a camera window that fails to open is logged and leaves the
 * recording running.
 */
function showBubble(
  { videoMode, selectedCameraId: deviceId }: RecordingChoices,
  region: SelectedArea | null,
  screen: ScreenSourceInfo | undefined,
  { host }: RecordingPage,
  surfaces: RecordingWindows,
): void {
  const place = videoMode === 'both' && region ? { displayId: region.displayId, region: rectOf(region) } : null;
  const displayId = place?.displayId ?? screen?.displayId;
  log.info('[Clips] showing camera bubble', {
    deviceId: deviceId || '(default)',
    videoMode,
    displayId: displayId ?? '(primary)',
    region: place?.region ?? '(none)',
  });
  // Noted before the call, so that a recording that ends while the bubble is still opening also
  // hides it. A failure takes the note back.
  surfaces.note('bubble');
  const variant = videoMode === 'camera' ? 'preview' : 'bubble';
  host.showCameraBubble({ deviceId, variant, ...(displayId && { displayId }), ...place }).then(
    () => log.info('[Clips] camera bubble shown'),
    (failure) => {
      surfaces.forget('bubble');
      log.error('[Clips] showCameraBubble failed', failure);
    },
  );
}

async function recordWith(
  choices: RecordingChoices,
  options: RecordingStart,
  page: RecordingPage,
  surfaces: RecordingWindows,
): Promise<void> {
  const { host } = page;
  const { videoMode } = choices;
  const hasScreen = videoMode !== 'camera';
  if (options.showBar ?? true) {
    await showBar(choices, page);
    surfaces.note('bar');
  }
  if (hasScreen && !options.keepAppOnScreen) {
    await host.sendAppToBackground();
    surfaces.note('background');
  }
  const screen = hasScreen ? await chooseScreen(choices, page) : undefined;
  const microphone = await chooseMicrophone(choices, page);
  const region = hasScreen && choices.recordingAreaType === 'custom' ? choices.customAreaRect : null;

  // Changes during the recording: `tellLevel` reads it at each call, so the controls learn of a
  // lost microphone.
  let hasMic = microphone !== '';
  const tellLevel = (level: number) => host.sendRecordingBarMicLevel({ level, hasMic });
  let isRunning = false;
  // The preset size applies to a full screen only; an area is passed as `cropRect` without an
  // output size. System audio depends on the user's choice of a microphone, not on the resolved
  // device, so it stays on if a chosen microphone isn't connected.
  await page.record({
    mode: hasScreen ? 'screen' : 'camera',
    screenSourceId: screen?.id ?? choices.selectedScreenSourceId,
    cameraDeviceId: choices.selectedCameraId,
    includeSystemAudio: choices.includeSystemAudio && choices.selectedMicrophoneId !== '',
    ...(hasMic && { microphoneDeviceId: microphone }),
    ...(region && { cropRect: rectOf(region) }),
    ...(hasScreen && !region && { outputSize: recordingPresetSize(choices.videoResolution) }),
    ...(hasArea(screen) && { screenCaptureSize: { width: screen.width, height: screen.height } }),
    ...(screen?.scaleFactor && { screenScaleFactor: screen.scaleFactor }),
    isStopWanted: options.isStopWanted,
    // The first microphone level starts the timer in the recording controls, so no level is sent before the recording
    // runs.
    onMicLevel: (level) => isRunning && !options.willRestart?.() && tellLevel(level),
    onSourceLost: (source) => {
      if (source === 'microphone') {
        // Must be set before the level is sent, or the controls would still show a microphone.
        hasMic = false;
        tellLevel(0);
      }
      page.onSourceLost?.(source);
    },
    onDiskFull: page.onDiskFull,
    // Both changes to `surfaces` must precede `lower`, which closes what is noted at that time. If
    // the recording stops without a command, the controls close even if another window opened
    // them. Before a restart, the app window is forgotten and so stays hidden.
    onEnd(wasCommanded) {
      if (!wasCommanded) surfaces.note('bar');
      if (options.willRestart?.()) surfaces.forget('background');
      page.onLowered(surfaces.lower());
    },
  });
  // `onEnd` can run before `record` resolves. Windows opened after that would stay on the screen,
  // because `lower` has already run.
  if (surfaces.isLowered) return;
  isRunning = true;
  // Starts the timer in the controls even when there is no microphone to report a level.
  tellLevel(0);

  if (videoMode !== 'screen') showBubble(choices, region, screen, page, surfaces);
  if (hasArea(region)) {
    // As with the bubble, the note comes first so that an early end still hides the frame.
    surfaces.note('frame');
    host.showCaptureFrame().catch(() => surfaces.forget('frame'));
  }
}

/** Starts a recording, and opens its windows, for example the controls. The windows close when the recording ends. */
export async function startCaptureRecording(
  choices: RecordingChoices,
  options: RecordingStart,
  page: RecordingPage,
): Promise<void> {
  const surfaces = new RecordingWindows(page.host);
  try {
    await recordWith(choices, options, page, surfaces);
  } catch (failure) {
    // Hides the recording controls even if another window has opened them. Otherwise, their timer could continue
    // without a recording.
    surfaces.note('bar');
    // The windows are closed before the caller sees the error. `lower` ignores failures to close a
    // window, so the original error is the one thrown.
    await surfaces.lower();
    throw failure;
  }
}
