import { Button } from '@mantine/core';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { extractMentionsAndText } from '../../../composer/input/extractMentionsAndText';
import { type MentionWiring, RichTextInput, type RichTextInputHandle } from '../../../composer/input/RichTextInput';
import { translator } from '../../../foundation/text/translator';
import styles from './InlineMessageEditor.module.css';
import { INLINE_EDIT_ELEMENT_ID, INLINE_EDIT_MAX_CHARS } from './inlineEditing';

interface InlineMessageEditorProps {
  /** Names the message for the keys. */
  draft: string;
  /** Not when it is only drawn again. */
  takesFocus?: boolean;
  initialHtml: string;
  /** What the person had made of it when the editor went away the last time. */
  unsavedHtml?: string;
  /** Nothing when the text is as it was. */
  onChange: (unsavedHtml: string | undefined) => void;
  mentions: MentionWiring;
  /** False while the server doesn't have the message yet. */
  canSave?: boolean;
  /** With mentions in markup. The word is to mention somebody of whom the server hasn't told yet. */
  onSave: (text: string, awaitedMention?: string) => void;
  onCancel: () => void;
}

/** Takes the place of a message's text while the person changes it. */
export function InlineMessageEditor(props: InlineMessageEditorProps) {
  const { draft, takesFocus = true, initialHtml, unsavedHtml, mentions, canSave = true, onSave, onCancel } = props;
  const root = useRef<HTMLFieldSetElement>(null);
  const input = useRef<RichTextInputHandle>(null);
  /** The input writes the HTML its own way, so what came in is no measure of a change. */
  const unchangedHtml = useRef<string | null>(null);
  const [length, setLength] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the text comes in once; later it is the person's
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
    // The input's own way to give its text away would empty it and take the focus back.
    onSave(extractMentionsAndText(current.getContent()), awaitedMention);
  };

  const onKeyDown = (event: KeyboardEvent) => {
    // The list around walks its rows with the same keys; the application's shortcuts are meant for the whole window.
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
