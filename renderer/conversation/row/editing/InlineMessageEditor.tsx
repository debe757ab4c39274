import { Button } from '@mantine/core';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { extractMentionsAndText } from '../../../composer/input/extractMentionsAndText';
import { type MentionWiring, RichTextInput, type RichTextInputHandle } from '../../../composer/input/RichTextInput';
import { translator } from '../../../foundation/text/translator';
import styles from './InlineMessageEditor.module.css';
import { INLINE_EDIT_ELEMENT_ID, INLINE_EDIT_MAX_CHARS } from './inlineEditing';

interface InlineMessageEditorProps {
  /**
   * Identifies the edited message. If the editor changes to another message while the user is typing, the next letters
   * aren't added to that message.
   */
  draft: string;
  /** False when the editor appears again because the user has scrolled back to it. */
  takesFocus?: boolean;
  initialHtml: string;
  /** The user's unsaved changes, for example if the editor was scrolled out of view and back. */
  unsavedHtml?: string;
  /** Called after each change with the edited text, or with undefined if it is the same as the original text. */
  onChange: (unsavedHtml: string | undefined) => void;
  mentions: MentionWiring;
  /** False while the message is still being sent. */
  canSave?: boolean;
  /**
   * Called with the edited text, in which mentions are markup. `awaitedMention` is a typed name for which the server is
   * still searching.
   */
  onSave: (text: string, awaitedMention?: string) => void;
  onCancel: () => void;
}

/** The text field in which the user edits a message. Replaces the text in the message's row. */
export function InlineMessageEditor(props: InlineMessageEditorProps) {
  const { draft, takesFocus = true, initialHtml, unsavedHtml, mentions, canSave = true, onSave, onCancel } = props;
  const root = useRef<HTMLFieldSetElement>(null);
  const input = useRef<RichTextInputHandle>(null);
  /**
   * The original text as the input returns it. Needed to detect changes, because the input formats HTML differently
   * from `initialHtml`.
   */
  const unchangedHtml = useRef<string | null>(null);
  const [length, setLength] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: sets the text only once, because it would otherwise replace the user's changes
  useEffect(() => {
    input.current?.setContent(initialHtml);
    if (unsavedHtml) input.current?.setContent(unsavedHtml);
    if (takesFocus) input.current?.placeCaretAtEnd();
    if (root.current?.contains(document.activeElement)) root.current.scrollIntoView({ block: 'nearest' });
  }, []);

  const onChange = (html: string) => {
    unchangedHtml.current ??= html;
    props.onChange(html === unchangedHtml.current ? undefined : html);
    setLength(input.current?.getPlainText().length ?? 0);
  };

  const save = (awaitedMention?: string) => {
    const { current } = input;
    if (!current) return;
    if (current.getContent() === unchangedHtml.current) return onCancel();
    const text = current.getPlainText().trim();
    if (!text || text.length > INLINE_EDIT_MAX_CHARS || !canSave) return;
    // Reads the content directly, because the input's own `extract` function would also empty the input and focus it
    // again.
    onSave(extractMentionsAndText(current.getContent()), awaitedMention);
  };

  const onKeyDown = (event: KeyboardEvent) => {
    // Stops typed keys here, because the message list would use them to move between rows. Shortcuts with Ctrl or Cmd
    // must still reach the window.
    const isShortcut = (event.ctrlKey || event.metaKey) && event.key.length === 1;
    if (!isShortcut) event.stopPropagation();
    if (event.key === 'Escape' && !event.defaultPrevented) onCancel();
  };

  const isTooLong = length > INLINE_EDIT_MAX_CHARS;
  return (
    <fieldset ref={root} className={styles.editor} aria-label={translator.__('edit_message')} onKeyDown={onKeyDown}>
      <RichTextInput
        ref={input}
        elementId={INLINE_EDIT_ELEMENT_ID}
        draft={draft}
        takesFocus={takesFocus}
        wrapperClassName={styles.input}
        placeholder=""
        label={translator.__('edit_message')}
        handleSubmit={(_extract, awaitedMention) => save(awaitedMention)}
        handleTextChange={onChange}
        {...mentions}
      />
      <div className={styles.foot}>
        <span className={styles.hint}>{translator.__('chat_edit_hint')}</span>
        {isTooLong && (
          <span className={styles.overflow} role="status">
            {length}/{INLINE_EDIT_MAX_CHARS}
          </span>
        )}
        <Button size="compact-sm" variant="default" onClick={onCancel}>
          {translator.__('cancel_word')}
        </Button>
        <Button size="compact-sm" disabled={isTooLong || !canSave} onClick={() => save()}>
          {translator.__('save_word')}
        </Button>
      </div>
    </fieldset>
  );
}
