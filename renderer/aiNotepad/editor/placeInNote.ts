import type Quill from 'quill/core';
import { hadCaretLast } from '../../foundation/meantInput/textMeant';
import { scrollerOf } from '../outline/keepPlace';
import type { PlaceInNote } from '../state/aiNotepadState';
import { rememberedSelection } from './noteEditorHelpers';

const topOf = (element: Element) => element.getBoundingClientRect().top;

/** Where the person is in a note. */
export function placeIn(editor: Quill): PlaceInNote {
  const { root } = editor;
  const top = topOf(scrollerOf(root) ?? root);
  const line = [...root.children].findIndex((element) => element.getBoundingClientRect().bottom > top);
  const first = root.children[Math.max(0, line)] ?? root;
  // A click on another app's button has taken the focus by now. An empty note is there to be written in.
  const isWriting = hadCaretLast(root) || editor.getLength() <= 1;
  const caret = isWriting ? rememberedSelection(editor).index : null;
  return { caret, line: Math.max(0, line), below: topOf(first) - top };
}

/** Pictures above have no height yet, so a line says it better than pixels: the browser holds it while they come. */
export function scrollBack({ root }: Quill, { line, below }: PlaceInNote): void {
  const scroller = scrollerOf(root);
  const first = root.children[line];
  if (scroller && first) scroller.scrollTop += topOf(first) - topOf(scroller) - below;
}
