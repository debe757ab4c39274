import { attempt } from '../input/attempt';
import { getSelectionElement } from '../input/caret';
import type { EditableField } from '../input/EditableField';
import { mentionPopupOwner } from '../input/mentionPopupOwner';
import { textBeforeCaret } from '../input/textAtCaret';
import type { MentionTrigger } from './toMentionSuggestions';

const LOOKUP_WAIT_MS = 200;
const FARTHEST_AT = 8;
const FARTHEST_HASH = 41;
/** A caret that has moved less leaves the popup where it is. */
const POPUP_STAYS_PX = 50;

/** Whether a sign after this character begins a word: addresses and the like mention nobody. */
const isMentionBoundary = (before: string | undefined): boolean => !before || /\s/.test(before);

/** Where the nearest "@" stands, when it begins a word. */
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

/** The word at the end of the text, from the sign that makes it a mention; else nothing. */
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

/** Where the caret stands in the window. */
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

/** Shows the popup at the caret and asks for its rows; what was typed elsewhere hides it. */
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

/** The people or channels that the word at the caret asks for. */
const lookupAtCaret = ({ element }: EditableField) => lookupFor(getWordAt(textBeforeCaret(element) ?? ''));

function stopTimer(field: EditableField): void {
  clearTimeout(field.mentionTimer);
  field.mentionTimer = undefined;
}

/** Whether it isn't known yet who is called like the word at the caret. */
export function isMentionUnanswered(field: EditableField): boolean {
  const { trigger, query } = lookupAtCaret(field) ?? { query: '' };
  if (!/^\S+$/.test(query)) return false;
  const { isShowSuggestions, suggestedFor } = field.settings;
  return field.mentionTimer !== undefined || (isShowSuggestions === true && suggestedFor !== `${trigger}${query}`);
}

/** Asks at once, for a key that came before the answer to what is written by now. */
export function askForMention(field: EditableField): void {
  stopTimer(field);
  const lookup = lookupAtCaret(field);
  if (lookup) toggleTooltip(field, field.element, lookup);
}

/** After each change of the text: asks for people or channels once the typing pauses in a mention. */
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
