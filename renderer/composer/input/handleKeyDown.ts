import { isComposing } from '../../foundation/controls/isComposing';
import { awaitMention, isAtNextMention, likelyRow, pasteAwaitedMention } from '../mentions/awaitedMention';
import { areSuggestionsPending } from '../mentions/mentionTrigger';
import { chooseSuggestion } from '../mentions/pasteSuggestions';
import { attempt } from './attempt';
import { insertLineBreak } from './caret';
import type { EditableField } from './EditableField';
import { markdownFormatOf, markdownMarkers, toggleMarkdownWrap } from './markdownShortcuts';
import { textBeforeCaret } from './textAtCaret';
import type { InlineSuggestions } from './useInlineSuggestions';

const isWithModifier = ({ shiftKey, ctrlKey, metaKey }: KeyboardEvent) => shiftKey || ctrlKey || metaKey;

/** True when the mention popup has handled the key. */
function driveMentionPopup(field: EditableField, event: KeyboardEvent): boolean {
  const { settings, awaited, element } = field;
  if (!settings.isShowSuggestions) return false;
  // A mention is still loading, and the user is already typing the next words. So this key is not for the popup.
  if (awaited && !textBeforeCaret(element)?.endsWith(awaited.word)) return false;
  const hide = () => settings.showMentionsSuggestions?.(false);
  const { key } = event;
  const isPlain = !isWithModifier(event);
  const isForText = key === 'ArrowLeft' || key === 'ArrowRight' || (key === 'Enter' && !isPlain);
  // If the popup closed while a mention is loading, the message would be sent.
  if (isForText && !awaited) hide();
  if (isForText || !settings.suggestions?.length) return false;
  if (!isPlain || !['ArrowUp', 'ArrowDown', 'Enter', 'Escape', 'Tab'].includes(key)) return false;
  // The popup's own key listener moves its selection. The browser must not move the caret too.
  event.preventDefault();
  if (key === 'Enter' || key === 'Tab') {
    if (!awaited) chooseSuggestion(field);
  } else if (key === 'Escape') hide();
  return true;
}

function endMessage({ settings, element, extractMentionsAndText }: EditableField, awaitedMention?: string): void {
  const { submitOnEnter = true, handleSubmit } = settings;
  if (submitOnEnter) handleSubmit?.(extractMentionsAndText, awaitedMention);
  else insertLineBreak(element);
}

/**
 * Handles Enter and Tab while the suggestions are still loading. The first suggestion is inserted as soon as it
 * arrives. True when the key was handled.
 */
function awaitMentionPopup(field: EditableField, event: KeyboardEvent): boolean {
  const { key } = event;
  const isChoice = (key === 'Enter' || key === 'Tab') && !isWithModifier(event);
  if (!isChoice || !(field.awaited ? isAtNextMention(field) : areSuggestionsPending(field))) return false;
  event.preventDefault();
  // The popup for the next mention opens as soon as the first one has loaded. Until then, Enter must not send the message.
  if (!field.awaited) awaitMention(field, key === 'Enter' ? (word) => endMessage(field, word) : undefined);
  return true;
}

function takeEnter(field: EditableField, event: KeyboardEvent): void {
  const { isShowSuggestions, showMentionsSuggestions } = field.settings;
  event.preventDefault();
  if (isWithModifier(event)) {
    insertLineBreak(field.element);
    return;
  }
  const { awaited } = field;
  const row = awaited && likelyRow(field);
  if (awaited) pasteAwaitedMention(field, row);
  endMessage(field, row ? undefined : awaited?.word);
  if (isShowSuggestions) showMentionsSuggestions?.(false);
}

/** Handles a key press. Formatting shortcuts come first, then open suggestion lists, the mention popup and the text. */
export function handleKeyDown(field: EditableField, event: KeyboardEvent, lists: readonly InlineSuggestions[]): void {
  attempt('handleKeyDown', () => {
    const wasAllSelected = field.isAllSelected;
    field.isAllSelected = false;
    if (isComposing(event)) return;
    const format = markdownFormatOf(event);
    if (format) {
      event.preventDefault();
      if (format !== 'underline') toggleMarkdownWrap(document, field.element, markdownMarkers[format]);
      return;
    }
    if (lists.some((list) => list.takeKey(event))) return;

    const { key, shiftKey, ctrlKey, metaKey } = event;
    if (key === 'Backspace' && wasAllSelected && !getSelection()?.isCollapsed) {
      event.preventDefault();
      field.clear(true);
    }
    field.isAllSelected = key.toLowerCase() === 'a' && (ctrlKey || metaKey);
    const isForPopup = driveMentionPopup(field, event) || awaitMentionPopup(field, event);
    if (!isForPopup && key === 'Enter' && !shiftKey) takeEnter(field, event);
    field.reportChange();
  });
}
