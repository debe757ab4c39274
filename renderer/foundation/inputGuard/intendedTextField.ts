import { isPageCovered } from '../dialogs/useIsTopDialog';
import { lastPress } from './pointerActivity';
import { loadingViews } from './viewChanges';

/** Matches text fields with several lines, in which the user writes messages and notes. */
export const LONG_TEXT = 'textarea, [contenteditable="true"]';
/**
 * Elements that react to letters, such as a select or a button whose menu is open. Letters typed there never go to
 * another text box.
 */
const LETTERED = 'select, em-emoji-picker, [aria-haspopup][aria-expanded="true"], [data-draft]';
/**
 * Areas that handle letters themselves, such as a search or a dialog. Letters typed there never go to a text box
 * outside.
 */
const OWN_KEYS = 'search, [role="search"], [role="dialog"], [role="menu"], [data-portal] [role="toolbar"], :fullscreen';

/**
 * Returns the panel that contains the element and has its own text box, such as a chat or a thread. `data-composer` is
 * the ID of the text box.
 */
const panelOf = (element: Element) => element.closest<HTMLElement>('[data-composer]');

interface Text {
  element: HTMLElement;
  panel: HTMLElement | null;
  /** True when the user has typed in this text since they last clicked it. */
  isWritten: boolean;
}

/** The element that was clicked or focused last, and its panel. */
let place: Element | null = null;
let panel: HTMLElement | null = null;
/** The text fields that have had the focus, the latest first. */
let texts: Text[] = [];
/**
 * The text field that had the focus last. Unlike `texts`, this includes fields with a single line, except in dialogs.
 * Otherwise, a user who leaves a note with Ctrl+K would not find the cursor there after their return.
 */
let latestField: Element | null = null;
/** True when the user has moved the focus with the keyboard. Space then presses the focused button. */
let isLedByKeys = true;
/**
 * The request for a view that the user has opened, while the view is loading. Letters may be meant for this view, so
 * they don't go to another text.
 */
let awaited: Promise<unknown> | null = null;

/**
 * Functions that bring back a text field, for example when its message was scrolled out of view. Keyed by `data-draft`.
 */
export const fieldRestorers = new Map<string, () => void>();

/**
 * Call this with the request for a view that the user has opened. Until the view has loaded or the user clicks, letters
 * don't move the focus to a text box. Otherwise, the first words for a new chat could end up in the previous chat.
 */
export function awaitView<Answer>(answer: Promise<Answer>): Promise<Answer> {
  awaited = answer;
  const end = () => {
    if (awaited === answer) awaited = null;
  };
  answer.then(end, end);
  return answer;
}

export const isViewAwaited = (): boolean => awaited !== null || loadingViews.size > 0;

const isShown = (text: Element) => text.getClientRects().length > 0 && !text.closest('[inert]');
const isThere = ({ element }: Text) => isShown(element) || fieldRestorers.has(element.dataset.draft ?? '');

const hasWords = (text: Element | null) =>
  (text instanceof HTMLTextAreaElement ? text.value : (text?.textContent ?? '')).trim() !== '';

/**
 * True when the user is in the middle of a text: a message that isn't empty, or a note in which they have typed. A note
 * that they only read doesn't count.
 */
const isSentence = ({ element, panel: own, isWritten }: Text) => hasWords(element) && (own !== null || isWritten);

/** True when the text in which the user was last is half-written. They want to find it when they return to the app. */
export const isTextUnfinished = (): boolean => texts[0]?.element.isConnected === true && isSentence(texts[0]);

/**
 * True when the user will probably continue the text after a click on the button: if the text is half-written, or if it
 * is a note and the button opens a menu. Otherwise, a space is usually meant for the button, for example "Play".
 */
const goesOn = (text: Text, button: Element | null) =>
  isSentence(text) || (text.panel === null && button?.matches('[aria-haspopup]') === true);

/** Returns the text field in which the user was last, even if a button has the focus now. */
export const lastTextField = (): HTMLElement | undefined => texts[0]?.element;

export const hadCaretLast = (text: Element): boolean => latestField === text;

/**
 * True when the user will probably continue this text after a click on the button. False if the button is in another
 * panel with its own text box, where they may want to type. Also false while a message is being edited: with the focus
 * in the text, the Escape that should only close the button's menu would discard the edit.
 */
export function isContinuedAfterClick(text: EventTarget | null, button: Element | null): text is HTMLElement {
  const own = texts.find(({ element }) => element === text);
  if (!own || !goesOn(own, button) || fieldRestorers.has(own.element.dataset.draft ?? '')) return false;
  if (own.panel?.querySelector('[aria-keyshortcuts="Escape"]')) return false;
  return !button || [null, own.panel].includes(panelOf(button));
}

/**
 * Remembers which element and which text field the user has used last. Called for each click and each change of the
 * focus.
 */
export function recordLastField({ type, target, detail }: UIEvent): void {
  if (!(target instanceof Element)) return;
  // The target of a click can be a line within the text field, so this looks for the field around it.
  const element = target.closest<HTMLElement>(LONG_TEXT);
  const isField = target.matches('input:not([type="checkbox"], [type="range"], [role="dialog"] *)');
  latestField = element ?? (isField ? target : latestField);
  if (element) {
    const isWritten = type !== 'mousedown' && texts.some((text) => text.element === element && text.isWritten);
    const others = texts.filter((text) => text.element !== element && isThere(text));
    texts = [{ element, panel: panelOf(element), isWritten }, ...others];
  }
  // A screen reader clicks with `detail` 0. Such a click is treated like a key press.
  if (type === 'mousedown') isLedByKeys = detail === 0;
  if (element || type === 'mousedown') awaited = null;
  place = target;
  // A menu or popup is outside the panel in the DOM, but belongs to the panel in which it was opened.
  if (!target.closest('[data-portal]')) panel = panelOf(target);
}

export function markFieldWritten(field: Element | null): void {
  const text = texts.find(({ element }) => element === field);
  if (text) text.isWritten = true;
}

/**
 * Called for each key. Notes when the user moves the focus with the keyboard. Arrow keys in a text field don't count,
 * because they only move the caret. Keys in a menu or dialog don't count either, because a click may have opened it.
 */
export function recordKeyboardUse(key: string, focused: Element | null): void {
  const isLead = key === 'Tab' || (/^(Arrow|Home$|End$)/.test(key) && !focused?.matches(`input, ${LONG_TEXT}`));
  if (isLead && !focused?.closest(OWN_KEYS)) isLedByKeys = true;
}

/**
 * Returns the text field for a letter or space that is typed while a button, a message or nothing has the focus. For
 * example, the user clicks a message to read it, and then continues their own text. Returns "nobody" when the key may
 * be meant for either of two texts, and null when the focused element should get the key.
 */
export function intendedTextField(focused: Element, isSpace: boolean): HTMLElement | 'nobody' | null {
  const isFree = focused === document.body;
  const at = isFree && place?.isConnected ? place : focused;
  if (awaited || isPageCovered() || focused.matches(LETTERED) || at.closest(OWN_KEYS)) return null;
  // If the last clicked panel was closed, for example a thread, the user continues the text that they were writing
  // before it opened.
  const beside = isFree ? (panel?.isConnected ? panel : null) : panelOf(focused);
  const composer = document.getElementById(beside?.dataset.composer ?? '');
  const last = texts.find(isThere);
  if (isSpace) {
    const isAmid = hasWords(composer) || (last && goesOn(last, focused));
    // If no text is half-written, Space presses the focused button, for example to pause a video. In the chat list it
    // doesn't, because it could open another chat.
    if (isLedByKeys || !(isAmid || focused.closest('[data-chat-id]'))) return null;
  }
  if (!last) return composer;
  if (beside) return last.panel === beside ? last.element : 'nobody';
  // True when the user's latest text is half-written but no longer visible. What they type next must not end up in an
  // older text.
  const isCovered = texts.find((text) => isThere(text) || isSentence(text)) !== last;
  if (isLedByKeys) return null;
  return isCovered ? 'nobody' : last.element;
}

/**
 * Returns the half-written message that Enter sends although a clicked button, another message or nothing has the focus.
 * Null if the user has used the keyboard, or if their last click was outside the message's panel.
 */
export function messageForEnter(focused: Element): HTMLElement | null {
  // While the user ticks messages to delete or fills in a form of Ask AI, Enter isn't meant for a half-written text.
  if (focused.matches('input, :has(> [type="checkbox"])')) return null;
  const text = isViewAwaited() ? null : intendedTextField(focused, true);
  if (text === 'nobody' || !isContinuedAfterClick(text, focused)) return null;
  // A button that the user hasn't clicked got the focus because Enter should press it, such as "Send" of a voice note.
  if (focused.matches('button') && !focused.contains(lastPress()?.target as Node | null)) return null;
  const clicked = focused === document.body ? panel : panelOf(focused);
  return clicked?.contains(text) ? text : null;
}

const dialogOf = (element: Element | null) => element?.closest('[aria-modal="true"]') ?? null;

/**
 * Called when the menu or popup of `button` closes. Returns the focus to the text that the user was writing. If there
 * is no such text, if a dialog covers it, or if the user has used the keyboard, the button gets the focus.
 */
export function returnFocusToText(button: HTMLElement | null): void {
  const last = isLedByKeys ? null : (texts.find(isThere)?.element ?? null);
  const isContinued = isContinuedAfterClick(last, button) && dialogOf(last) === dialogOf(button);
  (isContinued ? last : button)?.focus({ preventScroll: true });
}
