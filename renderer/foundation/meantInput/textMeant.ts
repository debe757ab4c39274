import { isPageCovered } from '../dialogs/useIsTopDialog';
import { comingViews } from './viewChanges';

/** Searches are short: nobody is written to there. */
const LONG_TEXT = 'textarea, [contenteditable="true"]';
/** What has a use for letters, or has opened something that does. */
const LETTERED = 'select, em-emoji-picker, [aria-haspopup][aria-expanded="true"], [data-draft]';
/** Whoever does something in one of these means that, not what lies behind or beside it. */
const OWN_KEYS = 'search, [role="search"], [role="dialog"], [role="menu"], [data-portal] [role="toolbar"], :fullscreen';

/** A panel in which one writes to somebody names the field for that: `data-composer` is its id. */
const panelOf = (element: Element) => element.closest<HTMLElement>('[data-composer]');

interface Text {
  element: HTMLElement;
  panel: HTMLElement | null;
  /** Since the last click into it. */
  isWritten: boolean;
}

/** What the person did something with last, and the panel of that. */
let place: Element | null = null;
let panel: HTMLElement | null = null;
/** Where they had the caret, the last one first. */
let texts: Text[] = [];
/** Whoever comes to a button by keys presses it with a space. */
let isLedByKeys = true;
/** What they have asked for and isn't there yet: their next words may be meant for that. */
let awaited: Promise<unknown> | null = null;

/** How to bring back the field of a draft that isn't drawn at the moment, such as one that was scrolled away. */
export const awayFields = new Map<string, () => void>();

/** For the answer that brings what they have asked for: until it has come, whatever it says, or they click. */
export function awaitView<Answer>(answer: Promise<Answer>): Promise<Answer> {
  awaited = answer;
  const end = () => {
    if (awaited === answer) awaited = null;
  };
  answer.then(end, end);
  return answer;
}

/** What a click has asked for may still be on its way. */
export const isViewAwaited = (): boolean => awaited !== null || comingViews.size > 0;

const isShown = (text: Element) => text.getClientRects().length > 0 && !text.closest('[inert]');
const isThere = ({ element }: Text) => isShown(element) || awayFields.has(element.dataset.draft ?? '');

const hasWords = (text: Element | null) =>
  (text instanceof HTMLTextAreaElement ? text.value : (text?.textContent ?? '')).trim() !== '';

/** A message waits there half written; a note always has words, and is written in by whoever types. */
const isSentence = ({ element, panel: own, isWritten }: Text) => hasWords(element) && (own !== null || isWritten);

/** Whoever only reads a note may press "Play" again by a space, but nobody presses the button of a menu twice. */
const goesOn = (text: Text, button: Element | null) =>
  isSentence(text) || (text.panel === null && button?.matches('[aria-haspopup]') === true);

/** Whether they had the caret there last, though a button may have the keys by now. */
export const hadCaretLast = (text: Element): boolean => texts[0]?.element === text;

/**
 * Whether somebody goes on there after a click on a button: amid a sentence, or in a note beside which they open a menu.
 * Unless the panel of the button has another text, which they may mean. A correction would be thrown away by an Escape that
 * is meant for the button's menu.
 */
export function goesOnBeside(text: EventTarget | null, button: Element | null): text is HTMLElement {
  const own = texts.find(({ element }) => element === text);
  if (!own || !goesOn(own, button) || awayFields.has(own.element.dataset.draft ?? '')) return false;
  if (own.panel?.querySelector('[aria-keyshortcuts="Escape"]')) return false;
  return !button || [null, own.panel].includes(panelOf(button));
}

/** Takes note of a click, or a move of the focus. */
export function notePlace({ type, target, detail }: UIEvent): void {
  if (!(target instanceof Element)) return;
  // A click meets one of its lines.
  const element = target.closest<HTMLElement>(LONG_TEXT);
  if (element) {
    const isWritten = type !== 'mousedown' && texts.some((text) => text.element === element && text.isWritten);
    const others = texts.filter((text) => text.element !== element && isThere(text));
    texts = [{ element, panel: panelOf(element), isWritten }, ...others];
  }
  // A screen reader presses by a click without a number.
  if (type === 'mousedown') isLedByKeys = detail === 0;
  if (element || type === 'mousedown') awaited = null;
  place = target;
  // What floats over the page belongs to what it was opened from.
  if (!target.closest('[data-portal]')) panel = panelOf(target);
}

export function noteWords(field: Element | null): void {
  const text = texts.find(({ element }) => element === field);
  if (text) text.isWritten = true;
}

/** What a click has opened is left by keys, too, and in a text they move the caret: that doesn't count. */
export function noteLead(key: string, focused: Element | null): void {
  const isLead = key === 'Tab' || (/^(Arrow|Home$|End$)/.test(key) && !focused?.matches(`input, ${LONG_TEXT}`));
  if (isLead && !focused?.closest(OWN_KEYS)) isLedByKeys = true;
}

/**
 * Which text a letter or space is for that is typed on a button, on a message or on nothing: that which had the caret last. In
 * a panel with another one it may be meant for that: then for "nobody". Null is for what has the focus.
 */
export function textMeant(focused: Element, isSpace: boolean): HTMLElement | 'nobody' | null {
  const isFree = focused === document.body;
  const at = isFree && place?.isConnected ? place : focused;
  if (awaited || isPageCovered() || focused.matches(LETTERED) || at.closest(OWN_KEYS)) return null;
  // One that was closed leads back to what was written before it opened.
  const beside = isFree ? (panel?.isConnected ? panel : null) : panelOf(focused);
  const composer = document.getElementById(beside?.dataset.composer ?? '');
  const last = texts.find(isThere);
  if (isSpace) {
    const isAmid = hasWords(composer) || (last && goesOn(last, focused));
    // Without a sentence it presses the button again, as one that plays a film: but never leads to another chat.
    if (isLedByKeys || !(isAmid || focused.closest('[data-chat-id]'))) return null;
  }
  if (!last) return composer;
  if (beside) return last.panel === beside ? last.element : 'nobody';
  // Half a sentence whose text doesn't show any more isn't for the one before.
  const isCovered = texts.find((text) => isThere(text) || isSentence(text)) !== last;
  if (isLedByKeys) return null;
  return isCovered ? 'nobody' : last.element;
}

/** For what a click has opened amid a sentence, as it closes: the sentence goes on. What keys have opened leads back to its button. */
export function giveKeysBack(button: HTMLElement | null): void {
  const last = isLedByKeys ? null : (texts.find(isThere)?.element ?? null);
  (goesOnBeside(last, button) ? last : button)?.focus({ preventScroll: true });
}
