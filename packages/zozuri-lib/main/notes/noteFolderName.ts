import { cutText } from '../../../../common/cutText';

const LONGEST_NAME = 80;

/** Removes the mark at the beginning of a transcript line: "[L]" for the user, "[R]" for the other participants. */
export const withoutSource = (line: string): string => line.replace(/^\[[LR]\]\s*/, '');
export const withoutSpeaker = (line: string): string => line.replace(/^(?:Me|Them):\s*/, '');
export const withoutHeading = (line: string): string => line.replace(/^#+\s*/, '');

/** Returns the first line of a text as a folder name. Null when the line contains nothing that can be used. */
export function sanitizeFolderName(text: unknown): string | null {
  if (typeof text !== 'string') return null;
  const [line = ''] = text.split(/\r?\n/);
  const title = withoutSpeaker(withoutSource(withoutHeading(line.trim()))).trim();
  const name = title.replace(/[/\\:*?"<>|]/g, '_').trim();
  return cutText(name, LONGEST_NAME).trim() || null;
}

export const getNoteFolderName = (aiNotes: unknown, notes: unknown, transcript: unknown): string =>
  sanitizeFolderName(aiNotes) ?? sanitizeFolderName(notes) ?? sanitizeFolderName(transcript) ?? `note_${Date.now()}`;
