/*
 * Decides on the folded text of the whole note whether it matches, then cuts the snippet and its
 * highlight ranges from the first field that contains the query's first word.
 */
import { htmlToText } from './htmlToText';
import type { Note } from './notes';

/**
 * Splits accented letters into letter and mark, then drops the marks: `Café` becomes `cafe`.
 */
const plain = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

const AROUND = 50;

/**
 * Returns the text of the note around the query's first word. Null when the note doesn't contain every word of the
 * query.
 */
export function searchNote(note: Note, query: string) {
  const words = plain(query).split(/\s+/).filter(Boolean);
  const fields = {
    title: note.title ?? '',
    notes: htmlToText(note.html),
    summary: [note.writeUp?.summary, ...(note.writeUp?.decisions ?? [])].filter(Boolean).join(' '),
    transcript: note.segments.map(({ text }) => text).join(' '),
  };
  // The fields are joined, so one word may match in the title and another in the transcript.
  const whole = plain(Object.values(fields).join(' '));
  if (!words.every((word) => whole.includes(word))) return null;
  for (const [field, text] of Object.entries(fields)) {
    const at = plain(text).indexOf(words[0] ?? '');
    if (at < 0) continue;
    const start = Math.max(0, at - AROUND);
    const snippet = text.slice(start, at + AROUND * 2).replace(/\s/g, ' ');
    // Ranges count from the start of the snippet, and a word outside it gets none.
    const ranges = words.flatMap((word) => {
      const place = plain(snippet).indexOf(word);
      return place < 0 ? [] : [[place, place + word.length]];
    });
    return { field, snippet, ranges };
  }
  return null;
}
