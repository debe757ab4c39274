import { log } from '../../foundation/log/log';
import { viewHasChanged } from '../../foundation/meantInput/viewChanges';
import { escapeHtmlText, mentionPillHtml } from '../../foundation/messageText/editorHtml';
import { attempt } from '../input/attempt';
import { pasteCaretAt } from '../input/caret';
import type { EditableField } from '../input/EditableField';
import { MENTION_POPUP_ID } from '../input/mentionPopupOwner';
import { selectBeforeCaret, textBeforeCaret } from '../input/textAtCaret';
import { askForMention, getWordAt } from './mentionTrigger';

const BLANK = '&nbsp;';

function suggestionHtml({ key, id, value, kind }: DOMStringMap, selfMentionKey?: string | null): string | null {
  if (!key || !id || !value) {
    log.error('[RichTextInput pasteSuggestions] values are null ', key, id, value);
    return null;
  }
  if (kind === 'broadcast') return `@${escapeHtmlText(id)}${BLANK}`;
  const pillKind = kind === 'group' || kind === 'channel' ? kind : 'mention';
  const self = pillKind === 'mention' && key === String(selfMentionKey);
  return mentionPillHtml({ key, id, name: value, kind: pillKind, self }) + BLANK;
}

/** Selects the word that the suggestion was asked for, so that the mention takes its place. */
function selectWordAtCaret(field: EditableField): void {
  field.takeCaret();
  selectBeforeCaret(getWordAt(textBeforeCaret(field.element) ?? '').length);
}

const rowAtCursor = () => document.querySelector<HTMLElement>(`#${MENTION_POPUP_ID} .active`);

/** Puts a row of the popup in the place of the typed word. */
export function pasteSuggestions(field: EditableField, row = rowAtCursor()): void {
  attempt('pasteSuggestions', () => {
    const html = suggestionHtml(row?.dataset ?? {}, field.settings.selfMentionKey);
    if (html) {
      const { scrollTop } = field.element;
      selectWordAtCaret(field);
      pasteCaretAt('html', html);
      field.rememberCaret();
      field.element.scrollTop = scrollTop;
    }
    field.endMention();
    // The next Enter was meant for the popup too.
    viewHasChanged();
  });
}

/** Whether the popup shows what belongs to the word at the caret. */
const isAnswered = ({ element, settings: { suggestedFor } }: EditableField) =>
  suggestedFor === undefined || suggestedFor === getWordAt(textBeforeCaret(element) ?? '');

/** For Enter and Tab: takes the row at the cursor, or the first one that will come for what is typed. */
export function chooseSuggestion(field: EditableField): void {
  if (isAnswered(field)) {
    pasteSuggestions(field);
    return;
  }
  field.isMentionAwaited = true;
  askForMention(field);
}

/** For each answer. */
export function pasteAwaitedSuggestion(field: EditableField): void {
  if (!field.isMentionAwaited || !field.settings.suggestions?.length || !isAnswered(field)) return;
  // The cursor may still stand in the earlier list.
  pasteSuggestions(field, document.querySelector<HTMLElement>(`#${MENTION_POPUP_ID} .item`));
}
