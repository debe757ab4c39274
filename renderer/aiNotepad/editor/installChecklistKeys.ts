/*
 * Flips checklist items from the keyboard and surrounds each tick, by key or mouse, with history
 * cutoffs, until the returned function removes the mouse listener.
 */
import type Quill from 'quill/core';
import { addBindingFirst } from './noteEditorHelpers';

const flipped: Record<string, string> = { checked: 'unchecked', unchecked: 'checked' };

/** Lets Ctrl+Enter (⌘Enter on macOS) tick checklist items, and makes every tick an undo step of its own. */
export function installChecklistKeys(editor: Quill): () => void {
  addBindingFirst(editor, { key: 'Enter', shortKey: true }, (range) => {
    const items = editor.getLines(range.index, Math.max(range.length, 1)).flatMap((line) => {
      const next = flipped[String((line as { formats(): { list?: unknown } }).formats().list)];
      return next ? [{ index: editor.getIndex(line), next }] : [];
    });
    // Without checklist items in the selection, other bindings for this key still run.
    if (items.length === 0) return true;
    editor.history.cutoff();
    // Formatting keeps the text length, so the collected indexes stay valid.
    for (const { index, next } of items) editor.formatLine(index, 1, 'list', next, 'user');
    editor.history.cutoff();
    return false;
  });
  const onPress = ({ target }: MouseEvent) => {
    // `*=` also matches "unchecked".
    const isBox = target instanceof Element && target.matches('li[data-list*="checked"] > .ql-ui');
    if (!isBox) return;
    editor.history.cutoff();
    // Runs after Quill's own mousedown handler has changed the item.
    setTimeout(() => editor.history.cutoff(), 0);
  };
  editor.root.addEventListener('mousedown', onPress, true);
  return () => editor.root.removeEventListener('mousedown', onPress, true);
}
