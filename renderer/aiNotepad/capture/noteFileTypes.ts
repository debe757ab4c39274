import type { CaptureSourceType } from '../state/captureState';

/** Upload limit if the company hasn't set one. */
export const DEFAULT_LIMIT_MB = 500;

/** Limit for pasted transcripts, and for the text in `NewMeetingDialog`. */
export const maxNoteTextChars = 100_000;

export const acceptedCaptureTypes: Readonly<Record<CaptureSourceType, readonly string[]>> = {
  audio: [
    'audio/mpeg',
    'audio/mp4',
    'audio/x-m4a',
    'audio/wav',
    'audio/ogg',
    'audio/webm',
    'video/mp4',
    'video/quicktime',
    'video/x-msvideo',
    'audio/flac',
  ],
  pdf: ['application/pdf'],
  text: ['text/plain', 'text/markdown'],
};

const typeByEnding: Readonly<Record<string, string>> = {
  pdf: 'application/pdf',
  txt: 'text/plain',
  md: 'text/markdown',
  markdown: 'text/markdown',
};

/**
 * Returns the file's MIME type. If the system doesn't know the type, the file extension decides. A WebM file counts as
 * audio, because Chromium reports all of them as videos.
 */
export function fileMimeType({ type, name }: Pick<File, 'type' | 'name'>): string {
  if (type === 'video/webm') return 'audio/webm';
  return type || (typeByEnding[name.split('.').at(-1)?.toLowerCase() ?? ''] ?? '');
}
