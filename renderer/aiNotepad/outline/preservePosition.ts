import type Quill from 'quill/core';

/** Returns the nearest scrollable element that contains `element`. */
export function scrollerOf(element: HTMLElement): HTMLElement | null {
  for (let box = element.parentElement; box; box = box.parentElement) {
    if (['auto', 'scroll'].includes(getComputedStyle(box).overflowY)) return box;
  }
  return null;
}

const idOf = (element: Element | null | undefined) => element?.getAttribute('data-ai-id') ?? '';

/**
 * Runs `change`, which changes the editor's lines. Afterwards, the same line is at the top, and the cursor is in the
 * same line as before.
 */
export function preservePosition(editor: Quill, change: () => void): void {
  const scroller = scrollerOf(editor.container);
  const top = scroller?.getBoundingClientRect().top ?? 0;
  const topOf = (element: Element) => element.getBoundingClientRect().top - top;
  const blocks = () => [...editor.root.querySelectorAll('[data-ai-id]')];
  const first = scroller && blocks().find((element) => element.getBoundingClientRect().bottom > top);
  const anchor = first && { id: idOf(first), top: topOf(first) };
  const lineAt = (index: number) => idOf(editor.getLine(index)[0]?.domNode as Element | undefined);
  const range = editor.hasFocus() ? editor.getSelection() : null;
  const [lineId, offset] = range ? [lineAt(range.index), editor.getLine(range.index)[1]] : ['', 0];

  change();

  const again = anchor && blocks().find((element) => idOf(element) === anchor.id);
  if (scroller && again) scroller.scrollTop += topOf(again) - anchor.top;
  const now = range && editor.getSelection();
  if (!now || !lineId || lineAt(now.index) === lineId) return;
  const same = editor.getLines().find(({ domNode }) => idOf(domNode as Element) === lineId);
  if (!same) return;
  const start = editor.getIndex(same) + Math.min(offset, same.length() - 1);
  // If a colleague has moved the line up, the selection must not grow. The user's next letter would replace everything between
  // the old and the new position.
  const length = Math.min(range.length, Math.max(0, now.index + now.length - start));
  editor.setSelection(start, length, 'silent');
}
