import { viewHasChanged } from '../../foundation/meantInput/viewChanges';
import { escapeHtmlText } from '../../foundation/messageText/editorHtml';
import { sessionNumber } from '../../foundation/session/sessionLife';
import { attempt } from '../input/attempt';
import { getCaretIndex, pasteCaretAt, setCaretIndex } from '../input/caret';
import type { EditableField } from '../input/EditableField';
import { MENTION_POPUP_ID } from '../input/mentionPopupOwner';
import { textBeforeCaret } from '../input/textAtCaret';
import { askForMention, getWordAt } from './mentionTrigger';
import { nameFits } from './nameFits';
import { BLANK, suggestionHtml } from './suggestionHtml';

/** An answer that takes longer is of no use any more. */
const MOST_MS = 5000;

/** A word whose first row was chosen before its rows had come. What is typed since follows the mention. */
export interface AwaitedMention {
  word: string;
  node: Text;
  start: number;
  timer: ReturnType<typeof setTimeout>;
  /** What Enter does when nobody has that name, for a person who saw no popup. */
  otherwise?: () => void;
}

const isInText = ({ element }: EditableField, { node, start, word }: AwaitedMention) =>
  element.contains(node) && node.data.startsWith(word, start);

/** Whether the text still holds the word; without it there is nothing to wait for. */
export function isMentionAwaited(field: EditableField): boolean {
  const { awaited } = field;
  if (awaited && !isInText(field, awaited)) field.endMention();
  return field.awaited !== null;
}

export function awaitMention(field: EditableField, otherwise?: () => void): void {
  const { focusNode, focusOffset = 0 } = getSelection() ?? {};
  const word = getWordAt(textBeforeCaret(field.element) ?? '');
  if (!word) {
    field.endMention();
    return;
  }
  const timer = setTimeout(() => giveUp(field), MOST_MS);
  field.awaited = { word, node: focusNode as Text, start: focusOffset - word.length, timer, otherwise };
  askForMention(field);
}

const rows = () => [...document.querySelectorAll<HTMLElement>(`#${MENTION_POPUP_ID} .item`)];

/** The first of the earlier rows that fits as well, for who can't wait. */
export const likelyRow = ({ awaited }: EditableField): HTMLElement | null =>
  rows().find(({ dataset }) => nameFits(dataset.value ?? '', awaited?.word.slice(1) ?? '')) ?? null;

/** Puts a row in the place of the awaited word; without one the word stays, apart from what was typed since. */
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
      getSelection()?.setBaseAndExtent(node, start, node, end);
      pasteCaretAt('html', next && /\s/.test(next) ? html : html + BLANK);
      setCaretIndex(element, caret + length() - before);
      field.rememberCaret();
    }
    field.endMention();
    // The next Enter was meant for the popup too.
    if (!next) viewHasChanged();
  });
}

function giveUp(field: EditableField): void {
  const { awaited, element } = field;
  const isLeftAsIs = awaited && isInText(field, awaited) && textBeforeCaret(element)?.endsWith(awaited.word);
  pasteAwaitedMention(field, null);
  if (isLeftAsIs && document.activeElement === element) awaited.otherwise?.();
}

/** Another draft takes the place of the text. Whoever has pressed Enter believes it sent: it goes as it stands. */
export function leaveMention(field: EditableField): void {
  const { awaited, element } = field;
  const isLeftAsIs = awaited && isInText(field, awaited) && element.textContent?.trimEnd().endsWith(awaited.word);
  field.endMention();
  const isSent = isLeftAsIs && field.settings.submitsWhenLeft && field.session === sessionNumber();
  if (isSent) awaited.otherwise?.();
}

/** Called for each answer of the search. */
export function takeAnswer(field: EditableField): void {
  const { suggestions = [], suggestedFor, isShowSuggestions } = field.settings;
  const isAnswered = suggestions.length > 0 && suggestedFor === field.awaited?.word;
  // The cursor may still stand in the earlier list.
  if (isAnswered) pasteAwaitedMention(field, rows()[0] ?? null);
  else if (!isShowSuggestions) giveUp(field);
}
