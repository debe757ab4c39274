import type { MouseEvent } from 'react';
import { isTextField } from '../../foundation/meantInput/writing';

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

/** For the bar above a text: who clicks on a button there while they write goes on writing, also after its menu or dialog. */
export const aboveText = {
  onMouseDown(event: MouseEvent): void {
    const { activeElement } = document;
    const isButton = (event.target as Element).closest('button') !== null;
    // A title that is written in the bar itself is kept when it loses the focus.
    const isBelow = isTextField(activeElement) && !event.currentTarget.contains(activeElement);
    if (isButton && isBelow) event.preventDefault();
  },
};

/** A click below the text goes on at its end. */
export function writeOn(event: MouseEvent<HTMLElement>): void {
  if (event.target === event.currentTarget && writeIn(event.currentTarget, 'end')) event.preventDefault();
}
