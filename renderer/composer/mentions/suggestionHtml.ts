import { log } from '../../foundation/log/log';
import { escapeHtmlText, mentionPillHtml } from '../../foundation/messageText/editorHtml';

/** Inserted after a mention to separate it from the next word. */
export const BLANK = '&nbsp;';

/** Returns the HTML of the mention in a row of the popup. Null when there is no row. */
export function suggestionHtml(row: HTMLElement | null, selfMentionKey?: string | null): string | null {
  const { key, id, value, kind } = row?.dataset ?? {};
  if (!key || !id || !value) {
    log.error('[RichTextInput pasteSuggestions] values are null ', key, id, value);
    return null;
  }
  if (kind === 'broadcast') return `@${escapeHtmlText(id)}`;
  const pillKind = kind === 'group' || kind === 'channel' ? kind : 'mention';
  const self = pillKind === 'mention' && key === String(selfMentionKey);
  return mentionPillHtml({ key, id, name: value, kind: pillKind, self });
}
