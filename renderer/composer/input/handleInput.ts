import { isMentionAwaited } from '../mentions/awaitedMention';
import { checkMentionTrigger } from '../mentions/mentionTrigger';
import { attempt } from './attempt';
import { getSelectionElement, insertLineBreak, placeCaretAtEnd } from './caret';
import type { EditableField } from './EditableField';
import { removeEmptyLine, restoreEmptyLine } from './emptyLine';
import { GROUP } from './groupLines';
import { pasteText } from './handleClipboard';
import { finishHistoryStep, repairAllMentions } from './repairMentionPill';
import { revealCaret } from './revealCaret';
import type { InlineSuggestions } from './useInlineSuggestions';

/** Unwraps the first letter that the user types after selecting everything. Chromium puts it into a styled <span>. */
function dropStyledLetter({ element }: EditableField): void {
  const holder = getSelectionElement();
  const isStyled = holder?.nodeName === 'SPAN' && !holder.matches(GROUP);
  if (!isStyled || !element.contains(holder) || element.textContent?.length !== 1) return;
  element.textContent = holder.textContent;
  placeCaretAtEnd(element);
}

/**
 * Called after each change of the text. While the user is still composing a character, for example a Chinese one, the
 * text must not be changed.
 */
export function handleInput(
  field: EditableField,
  { target, inputType, isComposing }: Pick<InputEvent, 'target' | 'inputType' | 'isComposing'>,
  lists: readonly InlineSuggestions[],
): void {
  attempt('handleDivChange', () => {
    if (!isComposing) removeEmptyLine(field.element);
    if (field.settings.isSuggestionsEnable) {
      if (inputType?.startsWith('history')) {
        finishHistoryStep(field, inputType);
        // Undoing `setContent` selects the whole text, and the next letter would replace it.
        const isSelected = !getSelection()?.isCollapsed && field.element.textContent === field.replacedText;
        if (isSelected) placeCaretAtEnd(field.element);
        revealCaret(field.element);
      } else if (!isComposing) {
        repairAllMentions(field.element);
        dropStyledLetter(field);
        if (inputType === 'deleteByDrag') field.drags.recordDeletion();
      }
      if (!isMentionAwaited(field)) checkMentionTrigger(field, target);
    }
    const html = field.getContent();
    field.settings.handleTyping?.(html);
    field.settings.handleTextChange?.(html);
    for (const list of lists) list.readInput({ isComposing });
  });
}

/** Handles line breaks, dropped text and formatting commands, because Chromium would insert unwanted HTML for them. */
export function handleBeforeInput(field: EditableField, event: InputEvent): void {
  attempt('handleBeforeInput', () => {
    const { inputType } = event;
    if (/^(?:deleteByDrag|history)/.test(inputType)) field.drags.beginStep();
    if (inputType === 'insertLineBreak' || inputType === 'insertParagraph') {
      event.preventDefault();
      insertLineBreak(field.element);
    } else if (inputType === 'insertFromDrop') {
      event.preventDefault();
      const [place] = event.getTargetRanges();
      if (place) getSelection()?.collapse(place.startContainer, place.startOffset);
      field.drags.drop(() => pasteText(field, event.dataTransfer));
    } else if (inputType.startsWith('format')) event.preventDefault();
    else if (/^(?:insert|history)/.test(inputType)) restoreEmptyLine(field.element);
  });
}
