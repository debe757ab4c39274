import { type Ref, useEffect, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import { awaitsKeys } from '../../foundation/meantInput/writing';
import { translator } from '../../foundation/text/translator';
import { loadEmojiData } from '../emoji/emojiData';
import { emojiShortcodeSuggestions } from '../emoji/emojiShortcodeSuggestions';
import { leaveMention, takeSuggestions } from '../mentions/awaitedMention';
import type { MentionSuggestion, MentionTrigger } from '../mentions/toMentionSuggestions';
import { slashCommandSuggestions } from '../slash/slashCommandSuggestions';
import { type EditableField, isWritingElsewhere } from './EditableField';
import { listenToField } from './listenToField';
import styles from './RichTextInput.module.css';
import { useInlineSuggestions } from './useInlineSuggestions';

/** Passes the text to `take`, with its mentions as markup, and clears the input. */
export type ExtractText = (take: (text: string) => void) => void;

/** Props for mentions, which `useMentionWiring` returns. */
export interface MentionWiring {
  isSuggestionsEnable?: boolean;
  /** Key of the signed-in user. Mentions of them are highlighted. */
  selfMentionKey?: string | null;
  isShowSuggestions?: boolean;
  suggestions?: MentionSuggestion[];
  /** The word to which the current suggestions belong, such as @ann. */
  suggestedFor?: string;
  /** The position of the mention popup. */
  styles?: { top: number | string; left: number | string };
  showMentionsSuggestions?: (isShow: boolean) => void;
  changeStylesMentions?: (styles: { top: string; left: string }) => void;
  getMentionsSuggestions?: (query: string, trigger: MentionTrigger) => void;
}

export interface RichTextInputProps extends MentionWiring {
  elementId?: string;
  /**
   * Identifies the draft. If the input changes to another draft while the user is typing, the rest of their words isn't
   * added to it.
   */
  draft?: string;
  placeholder?: string;
  /** The ID of the label element. */
  labelledBy?: string;
  /** The name for screen readers, if there is no label element. The placeholder by default. */
  label?: string;
  className?: string;
  wrapperClassName?: string;
  disabled?: boolean;
  /** When false, the input gets keyboard focus only when the user clicks it or tabs to it. */
  takesFocus?: boolean;
  /** When false, Enter begins a new line. */
  submitOnEnter?: boolean;
  /**
   * When true, a message is sent if the user presses Enter after a mention and then opens another chat before the
   * suggestions for the mention have arrived.
   */
  submitsWhenLeft?: boolean;
  slashCommands?: boolean;
  /** `awaitedMention` is a word such as @ann, for which the suggestions haven't arrived yet. */
  handleSubmit?: (extract: ExtractText, awaitedMention?: string) => void;
  handleTextChange?: (html: string) => void;
  handleTyping?: (html: string) => void;
  handleInputBlur?: (html: string, caretIndex: number) => void;
  handleInputFocus?: (event: FocusEvent) => void;
  /** Called for each paste, and decides what to do. `pasteText` inserts the text from the clipboard. */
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
  /** Inserts words at the caret. If the user is typing elsewhere, appends them and leaves the focus there. */
  insertWords: (words: string) => void;
  placeCaretAtEnd: (element?: HTMLElement) => void;
}

/**
 * The text box of every composer. Its text exists only in the DOM while the user is typing, so that no letter causes a
 * React render.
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

  // The listeners are installed only once, so they read the latest props from `latest`.
  const given = { props, lists: slashCommands ? [slash, emoji] : [emoji] };
  const latest = useRef(given);

  // Closes the suggestions of the previous draft. If the user has pressed Enter before the suggestions for a mention
  // had arrived, the message is sent now. This effect must be the first one: when the input is removed, the cleanup of
  // its listeners discards the unfinished mention.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the cleanup must run for each draft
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

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new ID creates a new element
  useLayoutEffect(() => {
    if (!element.current) return;
    const [listened, stop] = listenToField(element.current, latest);
    field.current = listened;
    // The user may already be typing in another field, which must keep keyboard focus.
    const isFree = takesFocus && !isWritingElsewhere(element.current);
    if (isFree || awaitsKeys(element.current)) element.current.focus();
    return stop;
  }, [elementId]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: must run once for each response
  useEffect(() => {
    if (field.current?.awaited) takeSuggestions(field.current);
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
