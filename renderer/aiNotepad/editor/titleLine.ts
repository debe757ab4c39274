import type Quill from 'quill/core';
import type { EmitterSource } from 'quill/core';
import { withinLastUndoStep } from './withinLastUndoStep';

const OTHER_KINDS = ['list', 'blockquote', 'code-block', 'table'];

/** Returns the length of the first line, which is the title and has a fixed style. */
export function titleLength(editor: Quill): number {
  const [line] = editor.getLine(0);
  return line?.length() ?? 0;
}

/** Formats the first line as the title, unless it is a list, a quote, code or a table. */
function formatTitle(editor: Quill, source: EmitterSource = 'silent'): void {
  if (editor.getLength() <= 1 || editor.composition.isComposing) return;
  const formats = editor.getFormat(0);
  if (formats.header === 1 || OTHER_KINDS.some((kind) => formats[kind])) return;
  editor.formatLine(0, 1, 'header', 1, source);
}

export function installTitleLine(editor: Quill): () => void {
  const keep = () => formatTitle(editor);
  const keepAfterEdit = (_change: unknown, _before: unknown, source: EmitterSource) => {
    if (source === 'user') withinLastUndoStep(editor, () => formatTitle(editor, source));
    else keep();
  };
  keep();
  editor.on('text-change', keepAfterEdit);
  // `formatTitle` does nothing while a word is being composed, for example in Japanese, so it runs again afterwards.
  editor.root.addEventListener('compositionend', keep);
  return () => {
    editor.off('text-change', keepAfterEdit);
    editor.root.removeEventListener('compositionend', keep);
  };
}
