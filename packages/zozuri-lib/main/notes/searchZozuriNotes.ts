import { statSync } from 'node:fs';
import { basename } from 'node:path';
import { escapeHtml } from '../transcript/markupSanitizers';
import { titleLineOf } from './listNoteFolders';
import { noteFolders, readNoteTexts } from './noteFiles';
import { withoutSource, withoutSpeaker } from './noteFolderName';

const CONTEXT_CHARS = 100;

interface FoundNote {
  name: string;
  title: string;
  path: string;
  mtime: number | null;
  snippetHtml: string;
  authorLabel: 'Me';
}

const literally = (text: string) => text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');

/** Returns the text around the first match as HTML, with all matches highlighted. */
export function buildSnippetHtml(text: string, query: string): string {
  if (!text || !query) return '';
  const place = new RegExp(literally(query), 'i').exec(text);
  if (!place) return '';
  const start = Math.max(place.index - CONTEXT_CHARS, 0);
  const end = Math.min(place.index + place[0].length + CONTEXT_CHARS, text.length);
  const shown = text.slice(start, end).replace(/\r?\n|\r/g, ' ');
  // Splits the text before it is escaped. Otherwise, a search for "amp" would find the escaped form of "&", which is
  // "&amp;".
  const parts = shown.split(new RegExp(`(${literally(query)})`, 'gi'));
  const markup = parts.map((part, index) =>
    index % 2 === 1 ? `<mark class="zozuri-search-hit">${escapeHtml(part)}</mark>` : escapeHtml(part),
  );
  return `${start > 0 ? '...' : ''}${markup.join('')}${end < text.length ? '...' : ''}`;
}

const spokenWords = (transcript: string) =>
  transcript
    .split('\n')
    .map((line) => withoutSpeaker(withoutSource(line)))
    .join('\n');

/** Returns the notes that contain the query in one of their texts, newest first. */
export function searchZozuriNotes(root: string, given: unknown): { results: FoundNote[] } {
  const query = typeof given === 'string' ? given.trim() : '';
  if (!query) return { results: [] };
  const results = noteFolders(root).flatMap((path): FoundNote[] => {
    const texts = readNoteTexts(path);
    const searched = [texts.aiNotes, texts.notes, spokenWords(texts.transcript)];
    if (!searched.join('\n').toLowerCase().includes(query.toLowerCase())) return [];
    const name = basename(path);
    const snippetHtml = searched.map((text) => buildSnippetHtml(text, query)).find(Boolean) ?? '';
    const mtime = statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? null;
    return [{ name, title: titleLineOf(texts) || name, path, mtime, snippetHtml, authorLabel: 'Me' }];
  });
  return { results: results.toSorted((one, other) => (other.mtime ?? 0) - (one.mtime ?? 0)) };
}
