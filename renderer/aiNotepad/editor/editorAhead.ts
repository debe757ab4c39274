import type Quill from 'quill/core';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { createNoteQuill } from './createNoteQuill';
import { loadNoteHtml } from './noteHtml';

/**
 * Milliseconds after which the editor is prepared even if the page is busy, because the user may open the note soon.
 */
const LONGEST_WAIT = { timeout: 100 };
/** Longer texts aren't prepared. They would block the page, and are shown in portions anyway. */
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
 * Loading the text into an editor is the slowest part of opening a note. So this does it in advance for the note that
 * will probably be opened next.
 */
export function prepareEditor(html: string): void {
  if (ahead?.html === html || html.length > MOST_LETTERS) return;
  forget();
  planned = requestIdleCallback(() => {
    const quill = newEditor();
    loadNoteHtml(quill, html);
    ahead = { html, quill };
  }, LONGEST_WAIT);
}

/** Returns an editor that isn't attached to the page yet. `isReady` is true when it already contains the text. */
export function takeEditor(html: string): { quill: Quill; isReady: boolean } {
  if (ahead?.html !== html) return { quill: newEditor(), isReady: false };
  const { quill } = ahead;
  ahead = null;
  return { quill, isReady: true };
}
