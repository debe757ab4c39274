import { likelyRow, pasteAwaitedMention } from '../mentions/awaitedMention';
import { chooseSuggestion } from '../mentions/pasteSuggestions';
import { attempt } from './attempt';
import { getSelectionElement, insertLineBreak } from './caret';
import type { EditableField } from './EditableField';
import { markdownFormatOf, markdownMarkers, toggleMarkdownWrap } from './markdownShortcuts';
import { handleCurrentNodeWhenMention } from './repairMentionPill';
import { textBeforeCaret } from './textAtCaret';
import type { InlineSuggestions } from './useInlineSuggestions';

const IN_COMPOSITION = 229;

const isWithModifier = ({ shiftKey, ctrlKey, metaKey }: KeyboardEvent) => shiftKey || ctrlKey || metaKey;

/** Whether the key went to the mention popup, which then has its rows. */
function driveMentionPopup(field: EditableField, event: KeyboardEvent): boolean {
  const { settings, awaited, element } = field;
  if (!settings.isShowSuggestions) return false;
  // A row is chosen, and the person has typed on: the keys are for the text again.
  if (awaited && !textBeforeCaret(element)?.endsWith(awaited.word)) return false;
  const hide = () => settings.showMentionsSuggestions?.(false);
  const { key } = event;
  if (key === 'ArrowLeft' || key === 'ArrowRight') hide();
  if (!settings.suggestions?.length) return false;

  const isPlain = !isWithModifier(event);
  if (key === 'Enter' && !isPlain) {
    hide();
    return false;
  }
  if (!isPlain || !['ArrowUp', 'ArrowDown', 'Enter', 'Escape', 'Tab'].includes(key)) return false;
  // The popup moves its own cursor.
  event.preventDefault();
  if (key === 'Enter' || key === 'Tab') {
    if (!awaited) chooseSuggestion(field);
  } else if (key === 'Escape') hide();
  return true;
}

function takeEnter(field: EditableField, event: KeyboardEvent): void {
  const { submitOnEnter = true, isShowSuggestions, showMentionsSuggestions } = field.settings;
  event.preventDefault();
  if (isWithModifier(event)) {
    insertLineBreak(field.element);
    handleCurrentNodeWhenMention(field.element, getSelectionElement());
    return;
  }
  if (field.awaited) pasteAwaitedMention(field, likelyRow(field));
  if (submitOnEnter) field.settings.handleSubmit?.(field.extractMentionsAndText);
  else insertLineBreak(field.element);
  if (isShowSuggestions) showMentionsSuggestions?.(false);
}

/** What each key does in an input, and who is asked first. */
export function handleKeyDown(field: EditableField, event: KeyboardEvent, lists: readonly InlineSuggestions[]): void {
  attempt('handleKeyDown', () => {
    const wasAllSelected = field.isAllSelected;
    field.isAllSelected = false;
    if (event.isComposing || event.keyCode === IN_COMPOSITION) return;
    const format = markdownFormatOf(event);
    if (format) {
      event.preventDefault();
      if (format !== 'underline') toggleMarkdownWrap(document, field.element, markdownMarkers[format]);
      return;
    }
    if (lists.some((list) => list.takeKey(event))) return;

    const { key, shiftKey, ctrlKey, metaKey } = event;
    if (key === 'Backspace' && wasAllSelected) {
      event.preventDefault();
      field.clear(true);
    }
    field.isAllSelected = key.toLowerCase() === 'a' && (ctrlKey || metaKey);
    if (!driveMentionPopup(field, event) && key === 'Enter' && !shiftKey) takeEnter(field, event);
    field.reportChange();
  });
}
