import type { AreaSetting, CaptureDialogRequest, FixedArea, VideoSettings } from '../common/captureRecords';

export const fixedAreas: readonly FixedArea[] = ['1024x768', '1280x1024', '1680x1050', '1920x1080'];
const STORED = 'capture-area-choice';

export interface Device {
  id: string;
  label: string;
}

/** The values of the form. `settingsOf` converts them to the settings that are sent to the host. */
export interface VideoForm extends Omit<VideoSettings, 'displayId'> {
  displayId: string;
}

const isArea = (value: string | null): value is AreaSetting =>
  value === 'fullscreen' || value === 'custom' || fixedAreas.some((area) => area === value);

/** Returns the area that the user chose last, even if no recording followed. The default is the full screen. */
function readStoredArea(): AreaSetting {
  try {
    const stored = localStorage.getItem(STORED);
    return isArea(stored) ? stored : 'fullscreen';
  } catch {
    return 'fullscreen';
  }
}

export function storeArea(area: AreaSetting): void {
  try {
    localStorage.setItem(STORED, area);
  } catch {
    // If the chosen area can't be stored, the next dialog doesn't preselect it.
  }
}

export function initialForm({ videoSettings = {}, displays = [] }: CaptureDialogRequest): VideoForm {
  const asked = displays.find(({ id }) => id === videoSettings.displayId);
  return {
    videoMode: videoSettings.videoMode ?? 'screen',
    cameraId: videoSettings.cameraId ?? '',
    microphoneId: videoSettings.microphoneId ?? '',
    resolution: videoSettings.resolution ?? 'source',
    includeSystemAudio: videoSettings.includeSystemAudio ?? false,
    areaChoice: readStoredArea(),
    displayId: (asked ?? displays[0])?.id ?? '',
  };
}

export const recordsScreen = ({ videoMode }: Pick<VideoForm, 'videoMode'>): boolean => videoMode !== 'camera';

/**
 * True when the user must choose a display in the dialog, because a full screen is recorded. A smaller area is selected
 * later, on the screen itself.
 */
export function isDisplayChoiceNeeded(form: VideoForm, displays: readonly unknown[]): boolean {
  return recordsScreen(form) && form.areaChoice === 'fullscreen' && displays.length > 1;
}

const isListed = (id: string, devices: readonly Device[]): boolean => devices.some((device) => device.id === id);

/**
 * Returns the ID of the selected microphone, or of another one if the selected one is no longer connected. Empty means
 * no microphone.
 */
export function shownMicrophone({ microphoneId }: VideoForm, microphones: readonly Device[]): string {
  if (microphoneId === '' || isListed(microphoneId, microphones) || isListed('', microphones)) return microphoneId;
  return isListed('default', microphones) ? 'default' : (microphones[0]?.id ?? '');
}

/**
 * Returns the ID of the selected camera, or of the first one if the selected one is no longer connected. Empty when no
 * camera is connected, or when only the screen is recorded.
 */
export function shownCamera({ videoMode, cameraId }: VideoForm, cameras: readonly Device[]): string {
  if (videoMode === 'screen') return '';
  return isListed(cameraId, cameras) ? cameraId : (cameras[0]?.id ?? '');
}

export function canStart(form: VideoForm, cameras: readonly Device[], screensAvailable: boolean | undefined): boolean {
  return recordsScreen(form) ? screensAvailable !== false : cameras.length > 0;
}

/** Returns the settings as displayed, including defaults that the user has not changed. */
export function settingsOf(
  form: VideoForm,
  { cameras, microphones }: { cameras: readonly Device[]; microphones: readonly Device[] },
  displays: readonly { id: string }[],
): VideoSettings {
  const { displayId, ...rest } = form;
  const settings = {
    ...rest,
    // A camera recording has no area, so the user must not be asked to select one.
    areaChoice: recordsScreen(form) ? form.areaChoice : ('fullscreen' as const),
    // If no devices are listed, the selection of the last recording is kept.
    cameraId: shownCamera(form, cameras) || form.cameraId,
    microphoneId: shownMicrophone(form, microphones) || form.microphoneId,
  };
  return isDisplayChoiceNeeded(form, displays) ? { ...settings, displayId } : settings;
}
