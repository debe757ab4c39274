/*
 * Defines the kinds of files that can become notes, and turns a failed upload into a translated
 * message. A file's kind comes from its MIME type, and later selects the wording of a format
 * error.
 */
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { CaptureSourceType } from '../state/captureState';
import { acceptedCaptureTypes, fileMimeType } from './noteFileTypes';

interface UploadKind {
  key: CaptureSourceType;
  label: string;
  /** Filter for the system's file dialog. */
  accept: string;
  hint: string;
}

export const uploadSourceTypes: readonly UploadKind[] = [
  { key: 'audio', label: 'ai_notepad_source_audio', accept: 'audio/*,video/*', hint: 'ai_notepad_file_hint_audio' },
  { key: 'pdf', label: 'ai_notepad_source_pdf', accept: '.pdf,application/pdf', hint: 'ai_notepad_file_hint_pdf' },
  {
    key: 'text',
    label: 'ai_notepad_source_text',
    accept: '.txt,.md,.markdown,text/plain,text/markdown',
    hint: 'ai_notepad_file_hint_text',
  },
];

/** Null when the file type isn't supported. */
export function uploadKindOfFile(file: Pick<File, 'type' | 'name'>): CaptureSourceType | null {
  const type = fileMimeType(file);
  // Any audio or video type counts as 'audio' here, even one that isn't accepted.
  // `uploadAudioAsync` checks the exact type later and refuses it with a format error.
  if (/^(?:audio|video)\//.test(type)) return 'audio';
  return (['pdf', 'text'] as const).find((kind) => acceptedCaptureTypes[kind].includes(type)) ?? null;
}

const formatErrors = new Map([
  ['pdf', 'ai_notepad_upload_format_error_pdf'],
  ['text', 'ai_notepad_upload_format_error_text'],
]);

export function uploadErrorText(
  reason: string | undefined,
  maxMb: number,
  kind: CaptureSourceType | undefined,
): string {
  // A missing kind, or one without its own entry such as 'audio', gets the general format message.
  if (reason === 'format') return translator.__(formatErrors.get(kind ?? '') ?? 'ai_notepad_upload_format_error');
  // 'size' comes from the check before the upload, and 'too_large' from the server's refusal. Both
  // show the same limit.
  if (reason === 'size' || reason === 'too_large')
    return translateFormat('ai_notepad_upload_size_error', { max: maxMb });
  return translator.__('ai_notepad_upload_failed');
}
