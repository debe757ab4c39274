/*
 * Replaces the lines of a Quill editor without a visible jump, by measuring the top line and the
 * cursor before `load` runs and finding their lines again afterwards by `data-ai-id`.
 */
import type Quill from 'quill/core';

/** What scrolls the editor. */
function scrollerOf(element: HTMLElement): HTMLElement | null {
  for (let box = element.parentElement; box; box = box.parentElement) {
    if (['auto', 'scroll'].includes(getComputedStyle(box).overflowY)) return box;
  }
  return null;
}

const idOf = (element: Element | null | undefined) => element?.getAttribute('data-ai-id') ?? '';

/** Puts other lines into an editor while the same line stays at the top, and the cursor in the same place of its line. */
export function keepPlace(editor: Quill, load: () => void): void {
  const scroller = scrollerOf(editor.container);
  const top = scroller?.getBoundingClientRect().top ?? 0;
  const topOf = (element: Element) => element.getBoundingClientRect().top - top;
  const blocks = () => [...editor.root.querySelectorAll('[data-ai-id]')];
  // A line that is partly scrolled out at the top counts too.
  const first = scroller && blocks().find((element) => element.getBoundingClientRect().bottom > top);
  const anchor = first && { id: idOf(first), top: topOf(first) };
  const range = editor.hasFocus() ? editor.getSelection() : null;
  const [line, offset] = range ? editor.getLine(range.index) : [null, 0];
  const lineId = idOf(line?.domNode as Element | undefined);

  load();

  const again = anchor && blocks().find((element) => idOf(element) === anchor.id);
  // If the line was 40 px below the top and is now at 100 px, this scrolls down by 60 px.
  if (scroller && again) scroller.scrollTop += topOf(again) - anchor.top;
  if (!range) return;
  const same = editor.getLines().find(({ domNode }) => lineId && idOf(domNode as Element) === lineId);
  // The length of a line includes its line break, so the cursor stays before it. Without an ID or
  // a matching line, the old index is used, limited to the new text.
  const index = same
    ? editor.getIndex(same) + Math.min(offset, same.length() - 1)
    : Math.min(range.index, editor.getLength() - 1);
  editor.setSelection(index, 0, 'silent');
}
