import { log } from '../../foundation/log/log';
import { escapeHtmlText, mentionPillHtml } from '../../foundation/messageText/editorHtml';
import { attempt } from '../input/attempt';
import { pasteCaretAt } from '../input/caret';
import type { EditableField } from '../input/EditableField';
import { MENTION_POPUP_ID } from '../input/mentionPopupOwner';
import { selectBeforeCaret, textBeforeCaret } from '../input/textAtCaret';
import { getWordAt } from './mentionTrigger';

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
    clearTimeout(field.mentionTimer);
    field.settings.showMentionsSuggestions?.(false);
  });
}
