import type Quill from 'quill/core';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { createNoteQuill } from './createNoteQuill';
import { loadNoteHtml } from './noteHtml';

/** The click may follow soon. */
const LONGEST_WAIT = { timeout: 100 };
/** Longer texts would hold up the page; they show by portions anyway. */
const MOST_LETTERS = 60_000;

let ahead: { html: string; quill: Quill } | null = null;
let planned = 0;

function forget(): void {
  cancelIdleCallback(planned);
  ahead = null;
}
atSessionEnd(forget);

const newEditor = () => createNoteQuill(document.createElement('div'));

/** Fills an editor with the text that will probably be opened next, which takes longer than all else of its opening. */
export function prepareEditor(html: string): void {
  if (ahead?.html === html || html.length > MOST_LETTERS) return;
  forget();
  planned = requestIdleCallback(() => {
    const quill = newEditor();
    loadNoteHtml(quill, html);
    ahead = { html, quill };
  }, LONGEST_WAIT);
}

/** An editor outside the page, and whether the text stands in it already. */
export function takeEditor(html: string): { quill: Quill; isReady: boolean } {
  if (ahead?.html !== html) return { quill: newEditor(), isReady: false };
  const { quill } = ahead;
  ahead = null;
  return { quill, isReady: true };
}
