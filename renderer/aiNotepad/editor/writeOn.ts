import type { MouseEvent } from 'react';

/** A click below the text goes on at its end. */
export function writeOn(event: MouseEvent<HTMLElement>): void {
  const text = event.currentTarget.querySelector<HTMLElement>('[contenteditable="true"]');
  if (event.target !== event.currentTarget || !text) return;
  event.preventDefault();
  text.focus({ preventScroll: true });
  getSelection()?.selectAllChildren(text);
  getSelection()?.collapseToEnd();
}
