/*
 * Keeps the capture settings as JSON in `localStorage` and normalizes them at each read, so that
 * callers get a complete object even if the stored text is absent or broken.
 */
import type { ImageFormat } from '../../common/captureRecords';

export interface CaptureSettings {
  format: ImageFormat;
  filenameTemplate: string;
}

const KEY = 'capture-settings';
const NAME = 'video';

/**
 * For example, `{ format: 'gif', filenameTemplate: ' ' }` becomes `{ format: 'png',
 * filenameTemplate: 'video' }`.
 */
function normalizeCaptureSettings(value: unknown): CaptureSettings {
  const { format, filenameTemplate } = (value ?? {}) as Partial<Record<keyof CaptureSettings, unknown>>;
  const name = typeof filenameTemplate === 'string' ? filenameTemplate.trim() : '';
  return { format: format === 'jpeg' ? 'jpeg' : 'png', filenameTemplate: name || NAME };
}

export function readCaptureSettings(): CaptureSettings {
  try {
    return normalizeCaptureSettings(JSON.parse(localStorage.getItem(KEY) ?? 'null'));
  } catch {
    return normalizeCaptureSettings(null);
  }
}

export function saveCaptureSettings(settings: CaptureSettings): void {
  try {
    localStorage.setItem(KEY, JSON.stringify(settings));
  } catch {
    // If storage is full or blocked, the settings are lost when the app closes.
  }
}
