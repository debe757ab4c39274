import { isMentionAwaited } from '../mentions/awaitedMention';
import { checkMentionTrigger } from '../mentions/mentionTrigger';
import { attempt } from './attempt';
import { getSelectionElement, placeCaretAtEnd } from './caret';
import { PILL } from './caretInPill';
import type { EditableField } from './EditableField';
import { GROUP } from './groupLines';
import { pasteText } from './handleClipboard';
import { beginLine, finishHistoryStep, handleCurrentNodeWhenMention } from './repairMentionPill';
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

function repairMentions({ element }: EditableField): void {
  handleCurrentNodeWhenMention(element, getSelectionElement());
  const next = getSelectionElement(true);
  if (next?.matches(PILL)) handleCurrentNodeWhenMention(element, next);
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
    if (!isComposing) field.tidy();
    if (field.settings.isSuggestionsEnable) {
      if (inputType?.startsWith('history')) {
        finishHistoryStep(field.element, inputType);
        revealCaret(field.element);
      } else if (!isComposing) {
        repairMentions(field);
        dropStyledLetter(field);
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
    if (inputType === 'insertLineBreak' || inputType === 'insertParagraph') {
      event.preventDefault();
      beginLine(field.element);
    } else if (inputType === 'insertFromDrop') {
      event.preventDefault();
      const [place] = event.getTargetRanges();
      if (place) getSelection()?.collapse(place.startContainer, place.startOffset);
      pasteText(field, event.dataTransfer);
    } else if (inputType.startsWith('format')) event.preventDefault();
  });
}
