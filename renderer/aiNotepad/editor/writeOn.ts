import type { MouseEvent } from 'react';

/** Puts the caret into the text that somebody may write in there, where they had it last; false where there is none. */
export function writeIn(place: Element | null): boolean {
  const text = place?.querySelector<HTMLElement>('[contenteditable="true"]');
  text?.focus({ preventScroll: true });
  return Boolean(text);
}

/** A click below the text goes on at its end. */
export function writeOn(event: MouseEvent<HTMLElement>): void {
  if (event.target !== event.currentTarget || !writeIn(event.currentTarget)) return;
  event.preventDefault();
  getSelection()?.selectAllChildren(document.activeElement as Element);
  getSelection()?.collapseToEnd();
}
