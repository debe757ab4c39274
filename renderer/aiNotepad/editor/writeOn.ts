import type { MouseEvent } from 'react';

/** Puts the caret into the text that somebody may write in there; false where there is none. */
export function writeIn(place: Element | null, at: 'start' | 'end'): boolean {
  const text = place?.querySelector<HTMLElement>('[contenteditable="true"]');
  if (!text) return false;
  text.focus({ preventScroll: true });
  getSelection()?.selectAllChildren(text);
  if (at === 'start') getSelection()?.collapseToStart();
  else getSelection()?.collapseToEnd();
  return true;
}

/** A click below the text goes on at its end. */
export function writeOn(event: MouseEvent<HTMLElement>): void {
  if (event.target === event.currentTarget && writeIn(event.currentTarget, 'end')) event.preventDefault();
}
