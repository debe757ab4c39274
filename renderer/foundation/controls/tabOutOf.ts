const CONTROLS =
  'a[href], button, input, select, textarea, audio[controls], video[controls], [tabindex], [contenteditable="true"]';

const isStop = (element: HTMLElement) => element.tabIndex >= 0 && !element.matches(':disabled');

/**
 * For a press of Tab in a row. Where it leaves the row, the browser goes on from the edge of the whole list, past the
 * controls of the other rows.
 */
export function tabOutOf(
  list: HTMLElement,
  row: HTMLElement,
  { target, shiftKey }: { target: EventTarget; shiftKey: boolean },
): void {
  const last = [...row.querySelectorAll<HTMLElement>(CONTROLS)].filter(isStop).at(-1) ?? row;
  if (target !== (shiftKey ? row : last)) return;
  const edge = document.createElement('span');
  edge.tabIndex = -1;
  list[shiftKey ? 'before' : 'after'](edge);
  edge.focus({ preventScroll: true });
  setTimeout(() => edge.remove());
}
