import { wholeLineSelection } from '../../foundation/text/wholeLineSelection';
import { pasteSuggestions } from '../mentions/pasteSuggestions';
import { EditableField } from './EditableField';
import { copySelection, handlePaste } from './handleClipboard';
import { handleBeforeInput, handleInput } from './handleInput';
import { handleKeyDown } from './handleKeyDown';
import { MENTION_POPUP_ID, mentionPopupOwner } from './mentionPopupOwner';
import type { RichTextInputProps } from './RichTextInput';
import type { InlineSuggestions } from './useInlineSuggestions';

interface Latest {
  current: { props: RichTextInputProps; lists: readonly InlineSuggestions[] };
}

/**
 * A click on the mention popup chooses a row, and any other click closes the popup. Other suggestion lists, for example
 * of emoji, close only on a click outside the input.
 */
function handleDocumentClick(field: EditableField, event: MouseEvent, lists: readonly InlineSuggestions[]): void {
  const target = event.target instanceof Element ? event.target : null;
  if (target?.closest('[data-inline-suggestions]')) return;
  const isWithin = field.element.contains(target);
  if (!isWithin) for (const list of lists) list.close();
  if (target?.closest(`#${MENTION_POPUP_ID}`)) {
    if (mentionPopupOwner.elementId !== field.element.id) return;
    event.preventDefault();
    field.takeCaret();
    // Inserts the clicked row, because the popup's selection may not have moved to it yet.
    pasteSuggestions(field, target.closest<HTMLElement>('.item'));
    return;
  }
  // A click normally closes the popup. But while the suggestions for a typed word are loading, this would leave the word
  // as plain text, and a click in the input would even send the message.
  const isLoading = field.awaited !== null;
  // A thread and its chat share the popup, so only the input that has opened it may close it.
  const isOwner = mentionPopupOwner.elementId === field.element.id;
  if (isOwner && field.settings.isShowSuggestions && !isLoading) field.settings.showMentionsSuggestions?.(false);
  if (isWithin || target?.closest('.editableDiv')) field.rememberCaret();
}

/** Adds the event listeners that make `element` a rich text input. `stop` removes them. */
export function listenToField(element: HTMLElement, latest: Latest): [field: EditableField, stop: () => void] {
  const field = new EditableField(element, () => latest.current.props);
  const ending = new AbortController();
  const lists = () => latest.current.lists;
  const on = <Type extends keyof HTMLElementEventMap>(
    type: Type,
    handle: (event: HTMLElementEventMap[Type]) => void,
  ): void => element.addEventListener(type, handle, { signal: ending.signal });

  on('keydown', (event) => handleKeyDown(field, event, lists()));
  on('keyup', () => field.rememberCaret());
  on('beforeinput', (event) => handleBeforeInput(field, event));
  on('input', (event) => handleInput(field, event as InputEvent, lists()));
  // After the user has composed a character, for example a Chinese one, Chromium fires no more `input` event. So the
  // final text is handled here.
  on('compositionend', ({ target }) =>
    handleInput(field, { target, inputType: 'insertCompositionText', isComposing: false }, lists()),
  );
  on('paste', (event) => handlePaste(field, event));
  on('copy', copySelection);
  on('cut', copySelection);
  on('dragstart', copySelection);
  on('pointerdown', () => {
    field.isAllSelected = false;
  });
  on('mouseup', wholeLineSelection);
  on('focus', (event) => {
    mentionPopupOwner.elementId = element.id;
    latest.current.props.handleInputFocus?.(event);
  });
  on('blur', () => {
    for (const list of lists()) list.close();
    latest.current.props.handleInputBlur?.(field.getContent(), field.caretIndex);
  });
  document.addEventListener('click', (event) => handleDocumentClick(field, event, lists()), { signal: ending.signal });

  const stop = () => {
    ending.abort();
    field.endMention();
  };
  return [field, stop];
}
