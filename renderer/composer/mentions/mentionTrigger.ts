import { attempt } from '../input/attempt';
import { getSelectionElement } from '../input/caret';
import { pillAround } from '../input/caretInPill';
import type { EditableField } from '../input/EditableField';
import { mentionPopupOwner } from '../input/mentionPopupOwner';
import { textBeforeCaret } from '../input/textAtCaret';
import type { MentionTrigger } from './toMentionSuggestions';

const LOOKUP_WAIT_MS = 200;
const FARTHEST_AT = 8;
const FARTHEST_HASH = 41;
/** If the caret has moved less than this to the left or right, the popup stays where it is. */
const POPUP_STAYS_PX = 50;

/** True when an @ or # after this character starts a mention. In ann@example.com it doesn't. */
const isMentionBoundary = (before: string | undefined): boolean => !before || /\s/.test(before);

/**
 * Returns the index of the last @ if it starts a word and is one of the last `FARTHEST_AT` characters, otherwise -1.
 */
function personSign(text: string): number {
  const at = text.lastIndexOf('@');
  return at >= 0 && at >= text.length - FARTHEST_AT && isMentionBoundary(text[at - 1]) ? at : -1;
}

function channelSign(text: string): number {
  const tail = text.slice(-FARTHEST_HASH);
  const found = tail.search(/[#@\s][^#@\s]*$/);
  const at = found < 0 ? -1 : text.length - tail.length + found;
  return text[at] === '#' && isMentionBoundary(text[at - 1]) ? at : -1;
}

/** Returns the mention at the end of the text, for example @ana. Empty when there is none. */
export function getWordAt(text: string): string {
  const start = Math.max(personSign(text), channelSign(text));
  return start < 0 ? '' : text.slice(start);
}

interface Lookup {
  query: string;
  trigger: MentionTrigger;
}

function lookupFor(word: string): Lookup | null {
  const query = word.slice(1);
  if (word.startsWith('@') && !query.startsWith(' ') && query.length < 9) return { query, trigger: '@' };
  return /^#\p{L}[\p{L}\p{N}_-]{0,39}$/u.test(word) ? { query, trigger: '#' } : null;
}

function boxOfCharacter(node: Node, offset: number): DOMRect {
  const range = document.createRange();
  range.setStart(node, offset);
  range.setEnd(node, offset + 1);
  return range.getBoundingClientRect();
}

function getCaretTopPoint(): { left: number; top: number } {
  const { focusNode, focusOffset = 0 } = getSelection() ?? {};
  const length = focusNode?.nodeType === Node.TEXT_NODE ? (focusNode.nodeValue?.length ?? 0) : 0;
  if (focusNode && length > 0 && focusOffset > 0) {
    const { right, top } = boxOfCharacter(focusNode, focusOffset - 1);
    return { left: right, top };
  }
  if (focusNode && focusOffset < length) {
    const { left, top } = boxOfCharacter(focusNode, focusOffset);
    return { left, top };
  }
  const element = getSelectionElement();
  if (!element) return { left: 0, top: 0 };
  const { left, top } = element.getBoundingClientRect();
  const { lineHeight, fontSize } = getComputedStyle(element);
  return { left, top: top + (Number.parseFloat(lineHeight) - Number.parseFloat(fontSize) || 0) / 2 };
}

/**
 * Opens the mention popup at the caret and requests its suggestions. If the user has typed in another field, closes the
 * popup instead.
 */
function toggleTooltip(field: EditableField, target: EventTarget | null, { query, trigger }: Lookup): void {
  attempt('toggleTooltip', () => {
    const { settings } = field;
    if (!(target instanceof Node) || !field.element.contains(target)) {
      settings.showMentionsSuggestions?.(false);
      return;
    }
    const { left, top } = getCaretTopPoint();
    const shownAt = Number.parseFloat(String(settings.styles?.left ?? 0));
    const isShown = settings.isShowSuggestions;
    settings.showMentionsSuggestions?.(true);
    settings.getMentionsSuggestions?.(query, trigger);
    if (!isShown || Math.abs(left - shownAt) > POPUP_STAYS_PX) {
      settings.changeStylesMentions?.({ left: `${left}px`, top: `${top}px` });
    }
  });
}

/**
 * Returns what to search for, based on the word at the caret. Null when the word isn't a mention, or when the user has
 * already chosen it. Otherwise, Enter would choose it again instead of sending the message.
 */
function lookupAtCaret({ element }: EditableField): Lookup | null {
  const { focusNode } = getSelection() ?? {};
  return focusNode && pillAround(focusNode) ? null : lookupFor(getWordAt(textBeforeCaret(element) ?? ''));
}

function stopTimer(field: EditableField): void {
  clearTimeout(field.mentionTimer);
  field.mentionTimer = undefined;
}

/** True when the suggestions for the word at the caret have not arrived yet. */
export function areSuggestionsPending(field: EditableField): boolean {
  const { trigger, query } = lookupAtCaret(field) ?? { query: '' };
  if (!/^\S+$/.test(query)) return false;
  const { isShowSuggestions, suggestedFor } = field.settings;
  return field.mentionTimer !== undefined || (isShowSuggestions === true && suggestedFor !== `${trigger}${query}`);
}

/** Requests suggestions without the usual delay, because the user has already pressed Enter or Tab. */
export function askForMention(field: EditableField): void {
  stopTimer(field);
  const lookup = lookupAtCaret(field);
  if (lookup) toggleTooltip(field, field.element, lookup);
}

/** Called after each change of the text. Requests suggestions when the user pauses while typing a mention. */
export function checkMentionTrigger(field: EditableField, target: EventTarget | null): void {
  stopTimer(field);
  const lookup = lookupAtCaret(field);
  if (lookup) {
    mentionPopupOwner.elementId = field.element.id;
    field.mentionTimer = setTimeout(() => {
      field.mentionTimer = undefined;
      toggleTooltip(field, target, lookup);
    }, LOOKUP_WAIT_MS);
  } else if (field.settings.isShowSuggestions) field.settings.showMentionsSuggestions?.(false);
}
