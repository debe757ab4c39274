import { recordViewChange } from '../../foundation/inputGuard/viewChanges';
import { escapeHtmlText } from '../../foundation/messageText/editorHtml';
import { sessionNumber } from '../../foundation/session/sessionLife';
import { attempt } from '../input/attempt';
import { getCaretIndex, pasteCaretAt, setCaretIndex } from '../input/caret';
import type { EditableField } from '../input/EditableField';
import { MENTION_POPUP_ID } from '../input/mentionPopupOwner';
import { textBeforeCaret } from '../input/textAtCaret';
import { askForMention, checkMentionTrigger, getWordAt } from './mentionTrigger';
import { nameFits } from './nameFits';
import { BLANK, suggestionHtml } from './suggestionHtml';

/** Time limit for the suggestions to arrive. After that, the typed word doesn't become a mention. */
const MOST_MS = 5000;

/**
 * A word such as @fat that becomes a mention as soon as its suggestions arrive, because the user has already pressed
 * Enter or Tab.
 */
export interface AwaitedMention {
  word: string;
  node: Text;
  start: number;
  timer: ReturnType<typeof setTimeout>;
  /**
   * Called if no suggestion for `word` arrives and the user hasn't typed anything after it. If they had pressed Enter,
   * this sends the message. `awaitedWord` is the word if its suggestions may still exist.
   */
  otherwise?: (awaitedWord?: string) => void;
}

const isInText = ({ element }: EditableField, { node, start, word }: AwaitedMention) =>
  element.contains(node) && node.data.startsWith(word, start);

/** True while a typed word will become a mention as soon as its suggestions arrive. */
export function isMentionAwaited(field: EditableField): boolean {
  const { awaited } = field;
  if (awaited && !isInText(field, awaited)) field.endMention();
  return field.awaited !== null;
}

/** True when the caret is behind another mention that the user has typed while the first one is loading. */
export function isAtNextMention({ awaited, element }: EditableField): boolean {
  if (!awaited) return false;
  const typed = textBeforeCaret(element) ?? '';
  const isSameText = getSelection()?.focusNode === awaited.node;
  const word = getWordAt(isSameText ? typed.slice(awaited.start + awaited.word.length) : typed);
  // A number such as #5 is no mention, so Enter sends the message.
  return /^(@|#\p{L})\S*$/u.test(word);
}

export function awaitMention(field: EditableField, otherwise?: AwaitedMention['otherwise']): void {
  const { focusNode, focusOffset = 0 } = getSelection() ?? {};
  const word = getWordAt(textBeforeCaret(field.element) ?? '');
  if (!word) {
    field.endMention();
    return;
  }
  const timer = setTimeout(() => giveUp(field, word), MOST_MS);
  field.awaited = { word, node: focusNode as Text, start: focusOffset - word.length, timer, otherwise };
  askForMention(field);
}

const rows = () => [...document.querySelectorAll<HTMLElement>(`#${MENTION_POPUP_ID} .item`)];

/**
 * Returns the first of the earlier suggestions that also fits the typed word. Used when the message must be sent before
 * the new suggestions arrive. Null when none fits.
 */
export const likelyRow = ({ awaited }: EditableField): HTMLElement | null =>
  rows().find(({ dataset }) => nameFits(dataset.value ?? '', awaited?.word.slice(1) ?? '')) ?? null;

/**
 * Replaces a word that was waiting for its suggestions with the mention in `row`. If `row` is null, the word stays as
 * plain text.
 */
export function pasteAwaitedMention(field: EditableField, row: HTMLElement | null): void {
  attempt('pasteAwaitedMention', () => {
    const { awaited, element } = field;
    if (!awaited) return;
    const { node, start, word } = awaited;
    const end = start + word.length;
    const next = node.data[end];
    const mention = row && suggestionHtml(row, field.settings.selfMentionKey);
    const html = mention ?? (next ? escapeHtmlText(word) : null);
    if (html && isInText(field, awaited) && document.activeElement === element) {
      const length = () => element.textContent?.length ?? 0;
      const [caret, before] = [getCaretIndex(element), length()];
      const place = getSelection()?.getRangeAt(0).cloneRange();
      const isInOtherText = place?.endContainer !== node;
      getSelection()?.setBaseAndExtent(node, start, node, end);
      // The user may have clicked on an earlier word.
      const isBeforeWord = caret <= getCaretIndex(element) - word.length;
      pasteCaretAt('html', next && /\s/.test(next) ? html : html + BLANK);
      // A caret index doesn't count line breaks, so the caret would jump from an empty line to the line above. The browser
      // keeps `place` correct, except in the text that was replaced.
      if (place && isInOtherText) getSelection()?.collapse(place.endContainer, place.endOffset);
      else setCaretIndex(element, isBeforeWord ? caret : caret + length() - before);
      field.rememberCaret();
    }
    field.endMention();
    // The user may already have typed the next mention.
    checkMentionTrigger(field, element);
    // If the user presses Enter again just when the mention appears, the message must not be sent.
    if (!next) recordViewChange();
  });
}

function giveUp(field: EditableField, awaitedWord?: string): void {
  const { awaited, element } = field;
  const isLeftAsIs = awaited && isInText(field, awaited) && textBeforeCaret(element)?.endsWith(awaited.word);
  pasteAwaitedMention(field, null);
  if (isLeftAsIs && document.activeElement === element) awaited.otherwise?.(awaitedWord);
}

/**
 * Called before another draft is shown. If a message was waiting for a mention's suggestions, it is sent with the typed
 * word.
 */
export function leaveMention(field: EditableField): void {
  const { awaited, element } = field;
  const isLeftAsIs = awaited && isInText(field, awaited) && element.textContent?.trimEnd().endsWith(awaited.word);
  field.endMention();
  const isSent = isLeftAsIs && field.settings.submitsWhenLeft && field.session === sessionNumber();
  if (isSent) awaited.otherwise?.();
}

/** Called for each response to a search for suggestions while a typed word is waiting to become a mention. */
export function takeSuggestions(field: EditableField): void {
  const { suggestions = [], suggestedFor, isShowSuggestions } = field.settings;
  const hasArrived = suggestions.length > 0 && suggestedFor === field.awaited?.word;
  // Takes the first row, because the row that is active may still belong to the previous suggestions.
  if (hasArrived) pasteAwaitedMention(field, rows()[0] ?? null);
  else if (!isShowSuggestions) giveUp(field);
}
