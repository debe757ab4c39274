/*
 * Turns the events of an upload into the state of its toast, and that state into the texts and
 * progress that the user sees. `nextToastState` keeps nothing itself: it takes the previous state
 * and one event, and the caller holds the result. A 'begin' event starts a new state whatever was
 * there before; other events count only for the capture with the same ID. `toastView` then reads a
 * state without changing it.
 */
import type { CaptureKind, ShareScope, UploadFailureReason, UploadToastView } from '../../../common/captureRecords';
import { clamp } from '../../../common/clamp';
import { abandonedTexts, copiedTexts, failedTexts, type NoticeTexts, translateNotice } from './quickSaveNotice';

export interface UploadToastState {
  /** ID of the capture that is being uploaded. */
  id: string;
  kind: CaptureKind;
  stage: 'preparing' | 'uploading' | 'processing' | 'copied' | 'failed' | 'abandoned';
  /** In bytes. */
  loaded: number;
  total: number;
  link?: ShareScope;
  /** True when the link was copied before the upload had ended. */
  early?: boolean;
  reason?: UploadFailureReason;
}

export type UploadToastEvent = { id: string } & (
  | { type: 'begin'; kind: CaptureKind }
  | { type: 'progress'; loaded: number; total: number }
  | { type: 'sent' }
  | { type: 'link_copied'; link: ShareScope }
  | { type: 'copied'; link: ShareScope; early?: boolean }
  | { type: 'failed'; reason: UploadFailureReason; early?: boolean }
  | { type: 'cancelled'; early?: boolean }
);

export const isFinal = ({ stage }: UploadToastState): boolean =>
  stage === 'copied' || stage === 'failed' || stage === 'abandoned';

/** Returns the next state of the toast: the same object when nothing changes, and null when the toast should close. */
export function nextToastState(state: UploadToastState | null, event: UploadToastEvent): UploadToastState | null {
  if (event.type === 'begin') return { id: event.id, kind: event.kind, stage: 'preparing', loaded: 0, total: 0 };
  // A null state ends here too, because its ID is undefined. Late events of an upload whose toast
  // was replaced by a newer 'begin' are dropped the same way.
  if (state?.id !== event.id) return state;
  const isSending = state.stage === 'preparing' || state.stage === 'uploading';
  switch (event.type) {
    case 'progress':
      // Progress that arrives after 'sent' must not take the toast back from 'processing' to
      // 'uploading'.
      return isSending ? { ...state, stage: 'uploading', loaded: event.loaded, total: event.total } : state;
    case 'sent':
      return isSending ? { ...state, stage: 'processing' } : state;
    case 'link_copied':
      return isFinal(state) ? state : { ...state, link: event.link, early: true };
    case 'copied':
      // An earlier 'link_copied' has already set `early` in the state, so the flag survives even
      // if this event lacks it.
      return { ...state, stage: 'copied', link: event.link, early: event.early || state.early };
    case 'failed':
      return { ...state, stage: 'failed', reason: event.reason, early: event.early };
    case 'cancelled':
      // Without an early link the toast just closes. With one it stays open as 'abandoned', unless
      // it already shows a final result.
      if (!event.early) return null;
      return isFinal(state) ? state : { ...state, stage: 'abandoned' };
  }
}

export function toastView(state: UploadToastState, translate: (key: string) => string): UploadToastView {
  const { kind, stage, loaded, total, link = 'private', early, reason = 'network' } = state;
  const tell = (texts: NoticeTexts) => translateNotice(texts, state.id, translate);
  if (stage === 'copied') return { ...tell(copiedTexts(kind, link, early)), progress: 1, tone: 'success' };
  if (stage === 'failed') return { ...tell(failedTexts(reason, early)), tone: 'error' };
  if (stage === 'abandoned') return { ...tell(abandonedTexts), tone: 'error' };

  const saving = kind === 'video' ? 'recorder_toast_saving_video' : 'recorder_toast_saving_image';
  const title = translate(early ? 'recorder_toast_link_copied_title' : saving);
  // The stage is part of the translation key, so renaming 'preparing' or 'processing' also changes
  // the key that is looked up.
  if (stage !== 'uploading')
    return { title, body: translate(`recorder_toast_${stage}`), progress: null, tone: 'progress' };
  // The total is 0 until the first progress event and for empty files; dividing by it would give
  // NaN.
  const progress = total > 0 ? clamp(loaded / total, 0, 1) : 0;
  // Rounded down, so that 100% appears only at the end: 999 of 1000 bytes give 99.
  const body = translate('recorder_toast_uploading').replace('$percent', String(Math.floor(100 * progress)));
  return { title, body, progress, tone: 'progress' };
}
