import { type Ref, useEffect, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import { isUserTypingIn } from '../../foundation/inputGuard/writing';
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

/** Passes the input's text to `take`, and then clears the input. Mentions in the text look like @[Ana](mention:7). */
export type ExtractText = (take: (text: string) => void) => void;

/** Props for mentions, which `useMentionWiring` returns. */
export interface MentionWiring {
  isSuggestionsEnable?: boolean;
  /** ID of the signed-in user. Mentions of this user get the class `self-label`. */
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
   * Identifies the draft. If another draft is shown while the user is typing, the rest of their sentence isn't added to
   * the new draft.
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
  /** When false, a new input doesn't take keyboard focus, unless it replaces the one in which the user was typing. */
  takesFocus?: boolean;
  /** When false, Enter begins a new line. */
  submitOnEnter?: boolean;
  /**
   * When true, Enter after an unfinished mention sends the message even if the user opens another chat before the
   * suggestions have arrived.
   */
  submitsWhenLeft?: boolean;
  slashCommands?: boolean;
  /**
   * Called when the user presses Enter. `awaitedMention` is a word such as @ann whose suggestions haven't arrived yet.
   */
  handleSubmit?: (extract: ExtractText, awaitedMention?: string) => void;
  handleTextChange?: (html: string) => void;
  handleTyping?: (html: string) => void;
  handleInputBlur?: (html: string, caretIndex: number) => void;
  handleInputFocus?: (event: FocusEvent) => void;
  /** Replaces the normal paste, for example to attach copied files. `pasteText` inserts the clipboard's text. */
  handlePaste?: (event: ClipboardEvent, pasteText: () => void) => void;
}

export interface RichTextInputHandle {
  getContent: () => string;
  getPlainText: () => string;
  setContent: (html: string, undoable?: boolean) => void;
  focus: () => void;
  clear: () => void;
  extractMentionsAndText: ExtractText;
  setEmoji: (emoji: string, caretIndex?: number) => void;
  /**
   * Inserts words at the caret. If the user is typing in another field, adds them at the end and doesn't take keyboard
   * focus.
   */
  insertWords: (words: string) => void;
  placeCaretAtEnd: (element?: HTMLElement) => void;
}

/**
 * The text box of every composer. Its text exists only in the DOM while the user is typing, so that letters appear
 * without a React render.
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

  // Runs when another draft is shown or the input is removed. If a message was waiting for a mention's suggestions, it
  // is sent now. This must be the first effect, because the cleanup of the listeners discards the mention.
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
    if (isFree || isUserTypingIn(element.current)) element.current.focus();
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
      setContent: (html, undoable) => current().setContent(html, undoable),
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
        // Otherwise, a dialog would move the focus to its first button a moment after it opens.
        data-autofocus={takesFocus || undefined}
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
