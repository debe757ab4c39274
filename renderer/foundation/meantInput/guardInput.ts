import { forgetLostFocus, stayInDialog, watchDisabledControls } from './disabledControl';
import { forgetLastKey, isStaleKey } from './isStaleKey';
import { isStalePress } from './isStalePress';
import { refuseStrayDrop } from './refuseStrayDrop';
import { viewHasChanged } from './viewChanges';
import { endWriting, guardFocus, isTextField, noteFocus, noteKey } from './writing';

function swallow(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** The browser would select the whole window, as it does with a page; lists that have this key heed it before. */
function selectNothing(event: KeyboardEvent): void {
  const { key, ctrlKey, metaKey, altKey, shiftKey, target } = event;
  const isSelectAll = (ctrlKey || metaKey) && !altKey && !shiftKey && key.toLowerCase() === 'a';
  if (isSelectAll && !isTextField(target as Element)) event.preventDefault();
}

/**
 * A key or click meant for what has gone does nothing in what took its place, and keys stay with what one writes in. Holds
 * for the whole page, whoever draws it; called once, before anything else listens.
 */
export function guardInput(): void {
  guardFocus();
  watchDisabledControls();
  const listen = <Type extends keyof WindowEventMap>(type: Type, handle: (event: WindowEventMap[Type]) => void) =>
    window.addEventListener(type, handle, true);

  listen('keydown', (event) => {
    if (isStaleKey(event) || noteKey(event)) swallow(event);
    else stayInDialog(event);
  });
  listen('focusin', ({ target }) => {
    viewHasChanged();
    noteFocus(target);
    forgetLostFocus();
  });
  listen('pointerdown', () => {
    forgetLostFocus();
    forgetLastKey();
    endWriting();
  });
  listen('drop', endWriting);
  // What one does in another window, or in the system's own menus and notes, may lead anywhere.
  listen('blur', ({ target }) => target === window && endWriting());
  for (const type of ['mousedown', 'click', 'dblclick'] as const) {
    listen(type, (event) => isStalePress(event) && swallow(event));
  }
  for (const type of ['dragover', 'drop'] as const) window.addEventListener(type, refuseStrayDrop);
  window.addEventListener('keydown', selectNothing);
}
