import type Quill from 'quill/core';

const BLANK = '<p></p>';

const BLOCK = '(?:p|h[1-6]|li|td|blockquote)';
const LOST_SPACES = new RegExp(`(?<=<${BLOCK}[^>]*>) | (?=</${BLOCK}>|<[uo]l>)| (?= )`, 'g');

/** The editor writes every space as one that may not break. Only those that would be lost need it. */
const breakable = (html: string): string => html.replaceAll('&nbsp;', ' ').replace(LOST_SPACES, '&nbsp;');

/** It begins a list anew where a ticked item follows one that isn't. */
const joinLists = (html: string): string => html.replaceAll('</ul><ul>', '');

/** What stands in the editor, as it is kept and as other programs read it. */
export function readNoteHtml(editor: Quill): string {
  if (editor.getLength() <= 1) return '';
  const html = joinLists(breakable(editor.getSemanticHTML()));
  return html === BLANK ? '' : html;
}

/** Puts a text in place of what stands there. Nobody is told, and it can't be undone. */
export function loadNoteHtml(editor: Quill, html: string): void {
  editor.setContents(editor.clipboard.convert({ html, text: '' }), 'silent');
  editor.history.clear();
}
