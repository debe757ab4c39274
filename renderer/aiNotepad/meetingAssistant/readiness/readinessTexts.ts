import type { MediaStatus } from '../../../../common/zozuri/zozuriRecords';
import { fillTemplate } from '../../../foundation/text/fillTemplate';
import { translator } from '../../../foundation/text/translator';
import type { TranscriptionModel } from '../../state/captureState';

/** What keeps the transcription model from being used; nothing when it can be, or nobody knows. */
export function modelStateShortLabel({ state, percent }: Pick<TranscriptionModel, 'state' | 'percent'>): string | null {
  if (state === 'downloading') return fillTemplate('ai_notepad_model_progress_short', { percent });
  if (state === 'verifying') return translator.__('ai_notepad_model_verifying');
  return state === 'error' ? translator.__('ai_notepad_model_failed_short') : null;
}

/** That the model is on its way; null when it isn't. */
export function modelProgressText({ state, percent }: Pick<TranscriptionModel, 'state' | 'percent'>): string | null {
  if (state === 'downloading') return fillTemplate('ai_notepad_model_downloading', { percent });
  return state === 'verifying' ? translator.__('ai_notepad_model_verifying') : null;
}

/** Why the model didn't come. The host tells it in English: what people meet is said in their language. */
export function modelFailureText(error: string): string {
  const [, size] = /not enough disk space .*\((\d+) MB/.exec(error) ?? [];
  const reason = size
    ? fillTemplate('ai_notepad_model_no_space', { size })
    : /unreachable|timed out/.test(error)
      ? translator.__('request_unreachable')
      : error;
  return fillTemplate('ai_notepad_model_error', { error: reason });
}

/** Only the system's settings can change a blocked permission. */
export const isPermissionBlocked = (status: MediaStatus): boolean => status === 'denied' || status === 'restricted';

export const allReadinessRowsReady = (rows: ReadonlyArray<{ tone: string }>): boolean =>
  rows.length > 0 && rows.every(({ tone }) => tone === 'ready');
