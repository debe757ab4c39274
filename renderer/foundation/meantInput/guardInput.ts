import { forgetLostFocus, stayInDialog, watchDisabledControls } from './disabledControl';
import { lastPress, noteDeed, noteHand, notePress } from './hand';
import { forgetLastKey, isStaleKey } from './isStaleKey';
import { isStalePress } from './isStalePress';
import { keepCaret } from './keptCaret';
import { leadFilmKeys } from './leadFilmKeys';
import { leavesCaret, settleCaret } from './leftCaret';
import { forgetMoves, mayOrderRows, openMeantRow } from './movedRows';
import { refuseStrayDrop } from './refuseStrayDrop';
import { notePlace } from './textMeant';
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
  listen('focusin', (event) => {
    viewHasChanged();
    noteFocus(event.target);
    notePlace(event);
    forgetLostFocus();
  });
  listen('focusout', ({ target }) => keepCaret(target));
  listen('pointerdown', (event) => {
    notePress(event);
    forgetLostFocus();
    forgetLastKey();
    endWriting();
  });
  listen('mousedown', (event) => {
    if (leavesCaret(event)) event.preventDefault();
    // The second half of a double click is nothing new.
    if (event.detail < 2) notePlace(event);
  });
  listen('click', () => setTimeout(settleCaret));
  for (const type of ['pointermove', 'dragover'] as const) listen(type, noteHand);
  const act = (target: EventTarget | null | undefined) =>
    target instanceof Element && mayOrderRows(target) && noteDeed();
  // Not at the click, which comes later: a row that was dragged would jump back until then.
  listen('pointerup', () => act(lastPress()?.target));
  // By keyboard there is nothing else.
  listen('click', ({ target, detail }) => detail === 0 && act(target));
  listen('drop', () => {
    endWriting();
    noteDeed();
  });
  listen('wheel', forgetMoves);
  // What one does in another window, or in the system's own menus and notes, may lead anywhere.
  listen('blur', ({ target }) => target === window && endWriting());
  for (const type of ['mousedown', 'click', 'dblclick'] as const) {
    listen(type, (event) => isStalePress(event) && swallow(event));
  }
  listen('click', (event) => openMeantRow(event) && swallow(event));
  for (const type of ['dragover', 'drop'] as const) window.addEventListener(type, refuseStrayDrop);
  window.addEventListener('keydown', selectNothing);
  leadFilmKeys();
}
