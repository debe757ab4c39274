import { Button } from '@mantine/core';
import { useEffect, useRef, useState } from 'react';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { translator } from '../../foundation/text/translator';
import { type MentionWiring, RichTextInput, type RichTextInputHandle } from '../input/RichTextInput';
import styles from './EditMessageModal.module.css';

interface EditMessageModalProps {
  initialHtml: string;
  /** The text in the dialog is not the message's: it can be sent as it is. */
  isUnsaved: boolean;
  mentions: MentionWiring;
  /** With mentions in markup. */
  onUpdate: (text: string) => void;
  onClose: () => void;
}

const MOST_CHARACTERS = 4000;
/** The dialog takes the focus for its first control while it opens. */
const FOCUS_MS = 100;

/** Stands in the dialog as a component of its own: the dialog draws what it holds a moment after itself. */
function Editor({ initialHtml, isUnsaved, mentions, onUpdate, onClose }: EditMessageModalProps) {
  const input = useRef<RichTextInputHandle>(null);
  const unchangedHtml = useRef<string | null>(null);
  const [text, setText] = useState('');
  const [isChanged, setChanged] = useState(isUnsaved);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the text comes in once; later it is the person's
  useEffect(() => {
    input.current?.setContent(initialHtml);
    const timer = setTimeout(() => input.current?.focus(), FOCUS_MS);
    return () => clearTimeout(timer);
  }, []);

  const onChange = (html: string) => {
    unchangedHtml.current ??= html;
    if (html !== unchangedHtml.current) setChanged(true);
    setText(input.current?.getPlainText() ?? '');
  };

  const isTooLong = text.length > MOST_CHARACTERS;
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
          <span className={isTooLong ? styles.tooLong : ''}>{text.length}</span>/{MOST_CHARACTERS}
        </span>
        <Button variant="default" onClick={onClose}>
          {translator.__('cancel_word')}
        </Button>
        <Button
          disabled={!isChanged || isTooLong || !text.trim()}
          onClick={() => input.current?.extractMentionsAndText((written) => written.trim() && onUpdate(written.trim()))}
        >
          {translator.__('update_word')}
        </Button>
      </div>
    </>
  );
}

/** Changes a message that has no row of its own to be edited in. What is typed is safe from a stray click or key. */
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
