import type Quill from 'quill/core';

const OTHER_KINDS = ['list', 'blockquote', 'code-block', 'table'];

/** How far the first line reaches: its style is the title's, which nobody chooses. */
export function titleLength(editor: Quill): number {
  const [line] = editor.getLine(0);
  return line?.length() ?? 0;
}

/** The first line of a note is its title, unless it is something else than plain text. */
function keepTitle(editor: Quill): void {
  if (editor.getLength() <= 1 || editor.composition.isComposing) return;
  const formats = editor.getFormat(0);
  if (formats.header === 1 || OTHER_KINDS.some((kind) => formats[kind])) return;
  editor.formatLine(0, 1, 'header', 1, 'silent');
}

export function installTitleLine(editor: Quill): () => void {
  const keep = () => keepTitle(editor);
  keep();
  editor.on('text-change', keep);
  // Letters that are still being chosen must not be touched.
  editor.root.addEventListener('compositionend', keep);
  return () => {
    editor.off('text-change', keep);
    editor.root.removeEventListener('compositionend', keep);
  };
}
