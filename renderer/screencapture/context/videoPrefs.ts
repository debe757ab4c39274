/*
 * Keeps the video settings in `localStorage`. Each setting is checked on its own when it is read,
 * so an invalid value doesn't affect the others, and storage that can't be read counts as empty.
 */
import type { VideoResolution } from '../captureSizes';

export type VideoMode = 'screen' | 'camera' | 'both';

export interface VideoPrefs {
  videoMode: VideoMode;
  videoResolution: VideoResolution;
  selectedCameraId: string;
  selectedMicrophoneId: string;
  displayId?: string;
}

const KEY = 'capture-video-prefs';

const oneOf =
  <Value>(...values: Value[]) =>
  (value: unknown) =>
    values.includes(value as Value);
const isText = (value: unknown) => typeof value === 'string';

/**
 * The type demands a test for every setting. `readVideoPrefs` drops stored names that have none.
 */
const tests: Record<keyof VideoPrefs, (value: unknown) => boolean> = {
  videoMode: oneOf<VideoMode>('screen', 'camera', 'both'),
  videoResolution: oneOf<VideoResolution>('source', '4k', '1080p', '720p'),
  selectedCameraId: isText,
  selectedMicrophoneId: isText,
  displayId: (value) => isText(value) && value !== '',
};

export const isVideoMode = tests.videoMode as (value: unknown) => value is VideoMode;
export const isVideoResolution = tests.videoResolution as (value: unknown) => value is VideoResolution;

/** Returns the stored video settings that are still valid. */
export function readVideoPrefs(): Partial<VideoPrefs> {
  try {
    const kept = Object.entries(JSON.parse(localStorage.getItem(KEY) ?? '{}') ?? {});
    // If `videoMode` is stored as `both` and `videoResolution` as `8k`, only `videoMode` is
    // returned. `Object.hasOwn` prevents inherited names such as `toString` from being used as
    // tests.
    return Object.fromEntries(
      kept.filter(([name, value]) => Object.hasOwn(tests, name) && tests[name as keyof VideoPrefs](value)),
    );
  } catch {
    return {};
  }
}

export function saveVideoPrefs(prefs: VideoPrefs): void {
  try {
    localStorage.setItem(KEY, JSON.stringify(prefs));
  } catch {
    // If storage is full or blocked, the settings are lost when the app closes.
  }
}
