import { RecorderApiError } from './service/RecorderApiError';
import type { RecordingVisibility } from './service/recorderRecords';

export const recorderVisibilityLabelKeys: Readonly<Record<RecordingVisibility, string>> = {
  private: 'recorder_visibility_private_label',
  company: 'recorder_visibility_company_label',
  anyone: 'recorder_visibility_anyone_label',
};

/** Returns null for an unknown visibility. */
export const normalizeVisibility = (value: unknown): RecordingVisibility | null =>
  Object.hasOwn(recorderVisibilityLabelKeys, String(value)) ? (value as RecordingVisibility) : null;

/** An unknown visibility counts as private. */
export const normalizeRecordingVisibility = (value: unknown): RecordingVisibility =>
  normalizeVisibility(value) ?? 'private';

/**
 * Keyed by what a recording can be used for on the company's website, for example a training. The values are
 * translation keys.
 */
export const recorderHandoffLabelKeys: Readonly<Record<string, string>> = {
  training: 'recorder_handoff_training',
  sop: 'recorder_handoff_sop',
  library: 'recorder_handoff_library',
  ticket: 'recorder_handoff_ticket',
  bug: 'recorder_handoff_bug',
  practice: 'recorder_handoff_practice',
};

export const knownHandoffKinds = (kinds: readonly string[]): string[] =>
  kinds.filter((kind) => Object.hasOwn(recorderHandoffLabelKeys, kind));

/** Returns the server's error message. Undefined if there is none. Callers then show a text of their own. */
export const recorderErrorMessage = (error: unknown): string | undefined =>
  error instanceof RecorderApiError && error.isFromServer && error.message ? error.message : undefined;
