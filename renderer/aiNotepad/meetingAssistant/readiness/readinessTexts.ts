import type { MediaStatus } from '../../../../common/zozuri/zozuriRecords';
import { fillTemplate } from '../../../foundation/text/fillTemplate';
import { translator } from '../../../foundation/text/translator';
import type { TranscriptionModel } from '../../state/captureState';

/**
 * Returns the progress or failure of the transcription model's download. Null otherwise, for example when the model is
 * ready.
 */
export function modelStateShortLabel({ state, percent }: Pick<TranscriptionModel, 'state' | 'percent'>): string | null {
  if (state === 'downloading') return fillTemplate('ai_notepad_model_progress_short', { percent });
  if (state === 'verifying') return translator.__('ai_notepad_model_verifying');
  return state === 'error' ? translator.__('ai_notepad_model_failed_short') : null;
}

/** Returns the progress while the model is being downloaded or checked. Null otherwise. */
export function modelProgressText({ state, percent }: Pick<TranscriptionModel, 'state' | 'percent'>): string | null {
  if (state === 'downloading') return fillTemplate('ai_notepad_model_downloading', { percent });
  return state === 'verifying' ? translator.__('ai_notepad_model_verifying') : null;
}

/**
 * Returns why the download of the model failed. The host reports errors in English, so the common ones are translated.
 */
export function modelFailureText(error: string): string {
  const [, size] = /not enough disk space .*\((\d+) MB/.exec(error) ?? [];
  const reason = size
    ? fillTemplate('ai_notepad_model_no_space', { size })
    : /unreachable|timed out/.test(error)
      ? translator.__('request_unreachable')
      : error;
  return fillTemplate('ai_notepad_model_error', { error: reason });
}

/** True when the permission can only be changed in the system settings. */
export const isPermissionBlocked = (status: MediaStatus): boolean => status === 'denied' || status === 'restricted';

export const allReadinessRowsReady = (rows: ReadonlyArray<{ tone: string }>): boolean =>
  rows.length > 0 && rows.every(({ tone }) => tone === 'ready');
