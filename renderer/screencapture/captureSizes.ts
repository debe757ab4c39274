import type { Area } from '../../common/captureRecords';

export interface Size {
  width: number;
  height: number;
}

export type VideoResolution = 'source' | '4k' | '1080p' | '720p';

const presets: Partial<Record<string, Size>> = {
  '4k': { width: 3840, height: 2160 },
  '1080p': { width: 1920, height: 1080 },
  '720p': { width: 1280, height: 720 },
};

/** Returns undefined for the preset `source`, which keeps the original size. */
export const recordingPresetSize = (preset: string): Size | undefined => presets[preset];

export const cameraConstraintsFor = (deviceId?: string | null): MediaTrackConstraints => ({
  ...(deviceId ? { deviceId: { exact: deviceId } } : {}),
  height: { ideal: 1080 },
});

export const positiveNumberOr = (value: unknown, fallback: number): number =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : fallback;

const evenBelow = (side: number) => Math.max(2, 2 * Math.floor(side / 2));

/** Rounds an area to whole pixels. Its width and height become even, because the video formats require this. */
export const evenCaptureRect = ({ x, y, width, height }: Area): Area => ({
  x: Math.round(x),
  y: Math.round(y),
  width: evenBelow(width),
  height: evenBelow(height),
});

export const hasArea = (size?: Partial<Size> | null): size is Size =>
  positiveNumberOr(size?.width, 0) > 0 && positiveNumberOr(size?.height, 0) > 0;
