import type { KeyboardEvent } from 'react';

const CONTROLS =
  'a[href], button, input, select, textarea, audio[controls], video[controls], [tabindex], [contenteditable="true"]';

const isStop = (element: HTMLElement) => element.tabIndex >= 0 && !element.matches(':disabled');

const stopsIn = (place: HTMLElement) => [...place.querySelectorAll<HTMLElement>(CONTROLS)].filter(isStop);

/**
 * Returns the next control that isn't part of a row, such as a "See all" button. With `isBack`, returns the previous
 * one. Undefined when there is none.
 */
function nextBetween(list: HTMLElement, row: HTMLElement, isBack: boolean): HTMLElement | undefined {
  const side = isBack ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING;
  const others = stopsIn(list).filter(
    (control) => !control.closest('[data-roving-row]') && row.compareDocumentPosition(control) & side,
  );
  return others.at(isBack ? -1 : 0);
}

/**
 * Moves the focus out of the list when the user presses Tab at the end of a row. With `stopsBetween`, the focus first
 * stops at controls between the rows, such as a "See all" button.
 */
export function tabOutOf(list: HTMLElement, row: HTMLElement, event: KeyboardEvent, stopsBetween: boolean): void {
  const { target, shiftKey } = event;
  const last = stopsIn(row).at(-1) ?? row;
  if (target !== (shiftKey ? row : last)) return;
  const between = stopsBetween ? nextBetween(list, row, shiftKey) : undefined;
  if (between) {
    event.preventDefault();
    between.focus();
    return;
  }
  const edge = document.createElement('span');
  edge.tabIndex = -1;
  list[shiftKey ? 'before' : 'after'](edge);
  edge.focus({ preventScroll: true });
  setTimeout(() => edge.remove());
}
