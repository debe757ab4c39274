import type { AreaSetting, CaptureDialogRequest, FixedArea, VideoSettings } from '../common/captureRecords';

export const fixedAreas: readonly FixedArea[] = ['1024x768', '1280x1024', '1680x1050', '1920x1080'];
const STORED = 'capture-area-choice';

export interface Device {
  id: string;
  label: string;
}

/** The form's fields; its answer is made of them at the end. */
export interface VideoForm extends Omit<VideoSettings, 'displayId'> {
  displayId: string;
}

const isArea = (value: string | null): value is AreaSetting =>
  value === 'fullscreen' || value === 'custom' || fixedAreas.some((area) => area === value);

/** The area of the last recording. */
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
    // The next form then begins with the whole screen.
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

/** Which of several displays is recorded is asked only for a whole one. */
export function choosesDisplay(form: VideoForm, displays: readonly unknown[]): boolean {
  return recordsScreen(form) && form.areaChoice === 'fullscreen' && displays.length > 1;
}

const isListed = (id: string, devices: readonly Device[]): boolean => devices.some((device) => device.id === id);

/** A device may have gone since it was chosen; empty for no sound. */
export function shownMicrophone({ microphoneId }: VideoForm, microphones: readonly Device[]): string {
  if (microphoneId === '' || isListed(microphoneId, microphones) || isListed('', microphones)) return microphoneId;
  return isListed('default', microphones) ? 'default' : (microphones[0]?.id ?? '');
}

/** A recording with a camera has one, also when none was chosen yet. */
export function shownCamera({ videoMode, cameraId }: VideoForm, cameras: readonly Device[]): string {
  if (videoMode === 'screen') return '';
  return isListed(cameraId, cameras) ? cameraId : (cameras[0]?.id ?? '');
}

export function canStart(form: VideoForm, cameras: readonly Device[], screensAvailable: boolean | undefined): boolean {
  return recordsScreen(form) ? screensAvailable !== false : cameras.length > 0;
}

/** The settings as the form shows them, also where nobody has changed anything. */
export function settingsOf(
  form: VideoForm,
  { cameras, microphones }: { cameras: readonly Device[]; microphones: readonly Device[] },
  displays: readonly { id: string }[],
): VideoSettings {
  const { displayId, ...rest } = form;
  const settings = {
    ...rest,
    // Nothing of the screen is recorded with the camera alone: no area must be outlined.
    areaChoice: recordsScreen(form) ? form.areaChoice : ('fullscreen' as const),
    // While no camera or microphone is listed, the earlier choice stays.
    cameraId: shownCamera(form, cameras) || form.cameraId,
    microphoneId: shownMicrophone(form, microphones) || form.microphoneId,
  };
  return choosesDisplay(form, displays) ? { ...settings, displayId } : settings;
}
