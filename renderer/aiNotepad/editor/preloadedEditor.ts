import type Quill from 'quill/core';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { createNoteQuill } from './createNoteQuill';
import { loadNoteHtml } from './noteHtml';

/** Milliseconds after which the editor for the next note is prepared, even if the page is still busy. */
const LONGEST_WAIT = { timeout: 100 };
/** Maximum length of a text that is loaded in advance. A longer text would block the page. */
const MOST_LETTERS = 60_000;

let ahead: { html: string; quill: Quill } | null = null;
let planned = 0;

function forget(): void {
  cancelIdleCallback(planned);
  ahead = null;
}
atSessionEnd(forget);

const newEditor = () => createNoteQuill(document.createElement('div'));

/**
 * Prepares an editor with the text of the note that the user will probably open next, because loading the text is the
 * slowest part of opening a note.
 */
export function preloadEditor(html: string): void {
  if (ahead?.html === html || html.length > MOST_LETTERS) return;
  forget();
  planned = requestIdleCallback(() => {
    const quill = newEditor();
    loadNoteHtml(quill, html);
    ahead = { html, quill };
  }, LONGEST_WAIT);
}

/**
 * Returns an editor that must still be added to the page. `isReady` is true when `preloadEditor` has already loaded the
 * text.
 */
export function takeEditor(html: string): { quill: Quill; isReady: boolean } {
  if (ahead?.html !== html) return { quill: newEditor(), isReady: false };
  const { quill } = ahead;
  ahead = null;
  return { quill, isReady: true };
}
