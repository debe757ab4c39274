import type Quill from 'quill/core';
import { scrollerOf } from '../outline/keepPlace';
import type { NotePlace } from '../state/aiNotepadState';

const topOf = (element: Element) => element.getBoundingClientRect().top;

/** Where the person is in a note. */
export function placeIn(editor: Quill): NotePlace {
  const { root } = editor;
  const top = topOf(scrollerOf(root) ?? root);
  const line = [...root.children].findIndex((element) => element.getBoundingClientRect().bottom > top);
  const first = root.children[Math.max(0, line)] ?? root;
  // An empty one is there to be written in, though a click on another app's button has taken the focus by now.
  const isWriting = editor.hasFocus() || editor.getLength() <= 1;
  const caret = isWriting ? (editor.getSelection()?.index ?? 0) : null;
  return { caret, line: Math.max(0, line), below: topOf(first) - top };
}

/** Pictures above have no height yet, so a line says it better than pixels: the browser holds it while they come. */
export function scrollBack({ root }: Quill, { line, below }: NotePlace): void {
  const scroller = scrollerOf(root);
  const first = root.children[line];
  if (scroller && first) scroller.scrollTop += topOf(first) - topOf(scroller) - below;
}
