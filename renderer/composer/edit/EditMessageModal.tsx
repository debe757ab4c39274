import { Button } from '@mantine/core';
import { useEffect, useRef, useState } from 'react';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { translator } from '../../foundation/text/translator';
import { maxLengthTextBox } from '../draftLength';
import { extractMentionsAndText } from '../input/extractMentionsAndText';
import { type MentionWiring, RichTextInput, type RichTextInputHandle } from '../input/RichTextInput';
import styles from './EditMessageModal.module.css';

interface EditMessageModalProps {
  initialHtml: string;
  /** The edit that the user left unsaved the last time. */
  unsavedHtml?: string;
  /** Called with undefined when the text is unchanged. */
  onChange: (unsavedHtml: string | undefined) => void;
  mentions: MentionWiring;
  /** Receives the text, in which mentions look like @[Ana](mention:7). */
  onUpdate: (text: string) => void;
  onClose: () => void;
}

/** This is a separate component, because its effects need the input, which the dialog renders with a delay. */
function Editor(props: EditMessageModalProps) {
  const { initialHtml, unsavedHtml, mentions, onUpdate, onClose } = props;
  const input = useRef<RichTextInputHandle>(null);
  const unchangedHtml = useRef<string | null>(null);
  const [text, setText] = useState('');
  const [isChanged, setChanged] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: sets the text only once, because the user edits it afterwards
  useEffect(() => {
    input.current?.setContent(initialHtml);
    if (unsavedHtml) input.current?.setContent(unsavedHtml);
    input.current?.focus();
  }, []);

  const onChange = (html: string) => {
    unchangedHtml.current ??= html;
    const isUnchanged = html === unchangedHtml.current;
    if (!isUnchanged) setChanged(true);
    props.onChange(isUnchanged ? undefined : html);
    setText(input.current?.getPlainText() ?? '');
  };

  const isTooLong = text.length > maxLengthTextBox;
  return (
    <>
      <RichTextInput
        ref={input}
        elementId="editMessageDiv"
        className="edit-message-input"
        wrapperClassName={styles.input}
        placeholder=" "
        label={translator.__('edit_message')}
        submitOnEnter={false}
        handleTextChange={onChange}
        {...mentions}
      />
      <div className={styles.foot}>
        <span className={styles.count}>
          <span className={isTooLong ? styles.tooLong : ''}>{text.length}</span>/{maxLengthTextBox}
        </span>
        <Button variant="default" onClick={onClose}>
          {translator.__('cancel_word')}
        </Button>
        <Button
          disabled={!isChanged || isTooLong || !text.trim()}
          // The input's own `extractMentionsAndText` would also clear the input. But the text must stay, because the
          // dialog remains open if editing was switched off.
          onClick={() => onUpdate(extractMentionsAndText(input.current?.getContent() ?? ''))}
        >
          {translator.__('update_word')}
        </Button>
      </div>
    </>
  );
}

/**
 * Edits a message in a thread. Messages in a chat are edited in their own row. Escape and clicks outside don't close
 * the dialog, so that no text is lost.
 */
export function EditMessageModal(props: EditMessageModalProps) {
  useReturnFocus();
  return (
    <Dialog
      opened
      onClose={props.onClose}
      title={translator.__('edit_message')}
      closeOnClickOutside={false}
      closeOnEscape={false}
    >
      <Editor {...props} />
    </Dialog>
  );
}
