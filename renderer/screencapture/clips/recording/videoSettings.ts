import type { CaptureDialogRequest, SelectedArea } from '../../../../common/captureRecords';
import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import { translateFormat } from '../../../foundation/text/translateFormat';
import { translator } from '../../../foundation/text/translator';
import { labelDisplays, pickScreenSource } from '../../context/captureSources';
import type { CaptureContext } from '../../context/useCaptureContext';
import { isVideoMode, isVideoResolution } from '../../context/videoPrefs';
import { newRequestId } from '../stills/useStillCaptures';

export async function videoSettingsRequest(engine: CaptureContext): Promise<CaptureDialogRequest> {
  const requestId = newRequestId('vidset');
  // A display may have been connected or removed since the last recording. If the screens can't be listed, the dialog
  // opens anyway, and the user sees the error when the recording starts.
  let isListed = true;
  await engine.refreshSources('screen').catch((failure) => {
    log.error('[Clips] listing the screens failed', failure);
    isListed = false;
  });
  const { screens, selectedScreenSourceId } = engine.latestSources();
  const source = pickScreenSource(screens, { sourceId: selectedScreenSourceId });
  const displayId = screens.find(({ id }) => id === source)?.displayId;
  return {
    kind: 'video-settings',
    requestId,
    videoSettings: {
      videoMode: engine.videoMode,
      cameraId: engine.selectedCameraId,
      microphoneId: engine.selectedMicrophoneId,
      resolution: engine.videoResolution,
      includeSystemAudio: engine.includeSystemAudio,
      areaChoice: engine.recordingAreaType === 'fullscreen' ? 'fullscreen' : 'custom',
      ...(displayId && { displayId }),
    },
    screensAvailable: !isListed || screens.length > 0,
    displays: labelDisplays(screens, translateFormat),
    displayFieldLabel: translator.__('recorder_display'),
  };
}

/**
 * Lets the user draw an area on the screen. If `choice` is a fixed size such as `1280x1024`, the user only chooses the
 * position of an area of this size.
 */
async function askForArea(sourceId: string, choice: string) {
  if (!sourceId) return null;
  const [, width, height] = /^(\d+)x(\d+)$/.exec(choice) ?? [];
  const fixed = width && height ? { fixedWidth: Number(width), fixedHeight: Number(height) } : {};
  return platform.screencapture.selectArea({ sourceId, ...fixed });
}

const textOr = (value: unknown, fallback: string) => (typeof value === 'string' ? value : fallback);

/**
 * Applies the settings from the dialog, and lets the user select an area if the settings require one. Returns false if
 * the user cancels this selection.
 */
export async function applyDialogSettings(engine: CaptureContext, settings: Record<string, unknown>): Promise<boolean> {
  const displayId = textOr(settings.displayId, '');
  const selected = displayId ? engine.chooseDisplay(displayId) : engine.selectedScreenSourceId;
  const videoMode = isVideoMode(settings.videoMode) ? settings.videoMode : engine.videoMode;
  engine.setVideoMode(videoMode);
  const cameraId = textOr(settings.cameraId, '');
  if (cameraId) engine.setSelectedCameraId(cameraId);
  engine.setSelectedMicrophoneId(textOr(settings.microphoneId, ''));
  if (isVideoResolution(settings.resolution)) engine.setVideoResolution(settings.resolution);
  engine.setIncludeSystemAudio(settings.includeSystemAudio === true);

  const areaChoice = textOr(settings.areaChoice, 'fullscreen');
  const isCustom = areaChoice !== 'fullscreen';
  engine.setRecordingAreaType(isCustom ? 'custom' : 'fullscreen');
  engine.setCustomAreaRect(null);
  if (!isCustom || videoMode === 'camera') return true;
  const area: SelectedArea | null = await askForArea(selected || (engine.screens[0]?.id ?? ''), areaChoice);
  engine.setCustomAreaRect(area);
  return area !== null;
}
