/*
 * Lays out the part of a composer in which the user writes: an emoji button next to the quoted
 * reply, the attachments and the text input. It keeps no state of its own, so values and callbacks
 * come from the parent. Props that the surrounding pieces don't use travel on to `RichTextInput`.
 */
import { Smile } from 'lucide-react';
import type { MouseEvent, Ref } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { AttachmentItem, Message } from '../../server/chatAdapters/records';
import { AttachmentThumbnails } from '../attachments/AttachmentThumbnails';
import { RichTextInput, type RichTextInputHandle, type RichTextInputProps } from '../input/RichTextInput';
import { ReplySnippet } from '../pieces/ReplySnippet';
import styles from './ComposerInputColumn.module.css';

/**
 * Includes the props of the text input, so that a caller passes them here directly and a new one
 * needs no change in this component.
 */
interface ComposerInputColumnProps extends RichTextInputProps {
  onToggleEmojiPicker: (event: MouseEvent) => void;
  isEmojiPickerOpen: boolean;
  replyMessageBody: Message | null;
  onClearReply: () => void;
  items: AttachmentItem[];
  onRemoveItem: (id: string) => void;
  onOpenPreview: (address: string) => void;
  inputRef: Ref<RichTextInputHandle>;
}

export function ComposerInputColumn(props: ComposerInputColumnProps) {
  const { onToggleEmojiPicker, isEmojiPickerOpen, replyMessageBody, onClearReply, inputRef, ...rest } = props;
  // `input` holds what is left after both steps. It is spread last below, so a value in it wins
  // over a fixed one such as `submitOnEnter`.
  const { items, onRemoveItem, onOpenPreview, ...input } = rest;
  return (
    <div className={styles.column}>
      <button
        type="button"
        className={`${controls.iconButton} ${styles.emoji}`}
        title={translator.__('chat_add_emoji')}
        aria-haspopup="dialog"
        aria-expanded={isEmojiPickerOpen}
        data-testid="sendbar-emoji"
        data-sendbar-emoji
        onClick={onToggleEmojiPicker}
      >
        <Icon icon={Smile} />
      </button>
      <div className={styles.content}>
        <ReplySnippet repliedMsg={replyMessageBody} variant="sendbar" onClose={onClearReply} />
        <AttachmentThumbnails items={items} onRemoveItem={onRemoveItem} onOpenPreview={onOpenPreview} />
        <RichTextInput ref={inputRef} elementId="editableDiv" slashCommands submitOnEnter submitsWhenLeft {...input} />
      </div>
    </div>
  );
}
