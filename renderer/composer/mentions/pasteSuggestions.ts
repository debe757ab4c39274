import { recordViewChange } from '../../foundation/inputGuard/viewChanges';
import { attempt } from '../input/attempt';
import { pasteCaretAt } from '../input/caret';
import type { EditableField } from '../input/EditableField';
import { MENTION_POPUP_ID } from '../input/mentionPopupOwner';
import { selectBeforeCaret, textBeforeCaret } from '../input/textAtCaret';
import { awaitMention } from './awaitedMention';
import { getWordAt } from './mentionTrigger';
import { BLANK, suggestionHtml } from './suggestionHtml';

/** Selects the typed word, so that the mention replaces it. */
function selectWordAtCaret(field: EditableField): void {
  field.takeCaret();
  selectBeforeCaret(getWordAt(textBeforeCaret(field.element) ?? '').length);
}

const rowAtCursor = () => document.querySelector<HTMLElement>(`#${MENTION_POPUP_ID} .active`);

/** Replaces the typed word with the mention from a row of the popup. */
export function pasteSuggestions(field: EditableField, row = rowAtCursor()): void {
  attempt('pasteSuggestions', () => {
    const html = suggestionHtml(row, field.settings.selfMentionKey);
    if (html) {
      const { scrollTop } = field.element;
      selectWordAtCaret(field);
      pasteCaretAt('html', html + BLANK);
      field.rememberCaret();
      field.element.scrollTop = scrollTop;
    }
    field.endMention();
    // A double Enter must only choose the suggestion, and not send the message too.
    recordViewChange();
  });
}

/**
 * Called when the user chooses the active row with Enter or Tab. If the typed word has changed since the rows were
 * found, waits for the new suggestions and inserts the first one.
 */
export function chooseSuggestion(field: EditableField): void {
  const { suggestedFor } = field.settings;
  const isUpToDate = suggestedFor === undefined || suggestedFor === getWordAt(textBeforeCaret(field.element) ?? '');
  if (isUpToDate) pasteSuggestions(field);
  else awaitMention(field);
}
