import { type Ref, useEffect, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import { awaitsKeys } from '../../foundation/meantInput/writing';
import { translator } from '../../foundation/text/translator';
import { loadEmojiData } from '../emoji/emojiData';
import { emojiShortcodeSuggestions } from '../emoji/emojiShortcodeSuggestions';
import { leaveMention, takeAnswer } from '../mentions/awaitedMention';
import type { MentionSuggestion, MentionTrigger } from '../mentions/toMentionSuggestions';
import { slashCommandSuggestions } from '../slash/slashCommandSuggestions';
import { type EditableField, isWritingElsewhere } from './EditableField';
import { listenToField } from './listenToField';
import styles from './RichTextInput.module.css';
import { useInlineSuggestions } from './useInlineSuggestions';

/** Gives the written text with its mentions in markup, and empties the input. */
export type ExtractText = (take: (text: string) => void) => void;

/** What an input needs for mentions; `useMentionWiring` makes it. */
export interface MentionWiring {
  isSuggestionsEnable?: boolean;
  /** The signed-in person's own, whose mentions stand out. */
  selfMentionKey?: string | null;
  isShowSuggestions?: boolean;
  suggestions?: MentionSuggestion[];
  /** The word for which the suggestions were found, with its sign. */
  suggestedFor?: string;
  /** Where the popup stands. */
  styles?: { top: number | string; left: number | string };
  showMentionsSuggestions?: (isShow: boolean) => void;
  changeStylesMentions?: (styles: { top: string; left: string }) => void;
  getMentionsSuggestions?: (query: string, trigger: MentionTrigger) => void;
}

export interface RichTextInputProps extends MentionWiring {
  elementId?: string;
  /** Names what is written in it: keys that were meant for another draft write nothing here. */
  draft?: string;
  placeholder?: string;
  /** The id of its label. */
  labelledBy?: string;
  /** Its name for screen readers; without either the placeholder names it. */
  label?: string;
  className?: string;
  wrapperClassName?: string;
  disabled?: boolean;
  /** When false, it leaves the focus where that is until somebody comes. */
  takesFocus?: boolean;
  /** When false, Enter breaks the line. */
  submitOnEnter?: boolean;
  /** Whoever leaves after Enter has sent it, also when that was still waiting for who is meant. */
  submitsWhenLeft?: boolean;
  slashCommands?: boolean;
  /** The word is to mention somebody of whom the server hasn't told yet. */
  handleSubmit?: (extract: ExtractText, awaitedMention?: string) => void;
  handleTextChange?: (html: string) => void;
  handleTyping?: (html: string) => void;
  handleInputBlur?: (html: string, caretIndex: number) => void;
  handleInputFocus?: (event: FocusEvent) => void;
  /** Decides what a paste does; `pasteText` pastes the clipboard's text. */
  handlePaste?: (event: ClipboardEvent, pasteText: () => void) => void;
}

export interface RichTextInputHandle {
  getContent: () => string;
  getPlainText: () => string;
  setContent: (html: string) => void;
  focus: () => void;
  clear: () => void;
  extractMentionsAndText: ExtractText;
  setEmoji: (emoji: string, caretIndex?: number) => void;
  /** Adds words at the caret, also while somebody writes elsewhere. */
  insertWords: (words: string) => void;
  placeCaretAtEnd: (element?: HTMLElement) => void;
}

/**
 * The one editable field of every composer. What is written stands in the page alone while it is typed, and no letter
 * draws anything anew.
 */
export function RichTextInput({ ref, ...props }: RichTextInputProps & { ref?: Ref<RichTextInputHandle> }) {
  const {
    elementId = 'editableDiv',
    draft,
    placeholder = translator.__('type_message_here'),
    labelledBy,
    label = placeholder,
    className = '',
    wrapperClassName = '',
    disabled = false,
    takesFocus = true,
    slashCommands = false,
  } = props;
  const element = useRef<HTMLDivElement>(null);
  const field = useRef<EditableField>(null);
  const [emoji, emojiList] = useInlineSuggestions(emojiShortcodeSuggestions, element);
  const [slash, slashList] = useInlineSuggestions(slashCommandSuggestions, element);

  // The listeners stay; they read what was given last.
  const given = { props, lists: slashCommands ? [slash, emoji] : [emoji] };
  const latest = useRef(given);

  // What was offered for one draft has no place in the next. That comes before all else here: the draft ends as it was shown.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another draft is another text
  useLayoutEffect(
    () => () => {
      if (field.current) leaveMention(field.current);
      for (const list of latest.current.lists) list.close();
    },
    [draft],
  );

  useLayoutEffect(() => {
    latest.current = given;
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: another id is another input
  useLayoutEffect(() => {
    if (!element.current) return;
    const [listened, stop] = listenToField(element.current, latest);
    field.current = listened;
    // Who opened it may be writing in another one by now.
    const isFree = takesFocus && !isWritingElsewhere(element.current);
    if (isFree || awaitsKeys(element.current)) element.current.focus();
    return stop;
  }, [elementId]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each answer is looked at once
  useEffect(() => {
    if (field.current?.awaited) takeAnswer(field.current);
  }, [props.suggestions, props.isShowSuggestions]);

  useImperativeHandle(ref, () => {
    const current = () => field.current as EditableField;
    return {
      getContent: () => current().getContent(),
      getPlainText: () => current().getPlainText(),
      setContent: (html) => current().setContent(html),
      focus: () => current().focus(),
      clear: () => current().clear(),
      extractMentionsAndText: (take) => current().extractMentionsAndText(take),
      setEmoji: (character, caretIndex) => current().setEmoji(character, caretIndex),
      insertWords: (words) => current().insertWords(words),
      placeCaretAtEnd: (target) => current().placeCaretAtEnd(target),
    };
  }, []);

  return (
    <div className={`${styles.wrapper} ${wrapperClassName}`}>
      {/* biome-ignore lint/a11y/useSemanticElements: a text area can't hold mentions */}
      <div
        key={elementId}
        ref={element}
        id={elementId}
        data-draft={draft}
        className={`editableDiv ${styles.field} ${className}`}
        contentEditable={!disabled}
        suppressContentEditableWarning
        role="textbox"
        tabIndex={0}
        aria-multiline="true"
        aria-label={labelledBy ? undefined : label}
        aria-labelledby={labelledBy}
        aria-disabled={disabled}
        data-placeholder={placeholder}
        dir="auto"
        onFocus={loadEmojiData}
      />
      {emojiList}
      {slashList}
    </div>
  );
}
