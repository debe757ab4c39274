/*
 * Lays out the dialog in which the user picks conversations, adds a note and sends a message, a
 * recording, a screenshot or a Drive file to them. It holds no form state itself: values come from
 * `forward`, and changes go out through the callbacks. The kind of source decides which extra part
 * appears, Drive access or link options. While something is being sent, the fields are disabled
 * and the dialog doesn't close. The button and the keyboard shortcut go through the same `send`,
 * so both follow the same conditions.
 */
import { Alert, Button, Textarea } from '@mantine/core';
import { Send } from 'lucide-react';
import type { KeyboardEvent } from 'react';
import { translateKeyNames } from '../../../common/keyNames';
import { Icon } from '../../foundation/controls/Icon';
import dialogStyles from '../../foundation/dialogs/Dialog.module.css';
import { FormDialog } from '../../foundation/dialogs/FormDialog';
import { isMacPlatform } from '../../foundation/isMacPlatform';
import { useSubmitWhenAdded } from '../../foundation/searching/submitWhenAdded';
import { translator } from '../../foundation/text/translator';
import { ForwardDriveAccess } from './ForwardDriveAccess';
import { ForwardLinkOptions, type ForwardLinkOptionsProps } from './ForwardLinkOptions';
import styles from './ForwardModal.module.css';
import { ForwardQuote } from './ForwardQuote';
import { ForwardTargets } from './ForwardTargets';
import {
  type ForwardSource,
  type ForwardState,
  type ForwardTarget,
  forwardNoteLimit,
  isVideoSource,
} from './forwardState';

interface ForwardModalProps extends Omit<ForwardLinkOptionsProps, 'forward'> {
  forward: ForwardState;
  onQuery: (query: string) => void;
  onToggle: (target: ForwardTarget) => void;
  onNote: (note: string) => void;
  onSend: () => void;
  onClose: () => void;
  /** Called when the user wants to check again who can't open the Drive file. */
  onRetryDriveReach: () => void;
}

/**
 * Picks the class by the extra part that the body will contain. It must distinguish the same cases
 * as the JSX below: link options for a video source, access information for a Drive file, nothing
 * more for other sources.
 */
const roomFor = (source: ForwardSource) => {
  if (isVideoSource(source)) return styles.withLink;
  return source.kind === 'drive' ? styles.withAccess : '';
};

export function ForwardModal(props: ForwardModalProps) {
  // `links` collects the remaining props, which are those that `ForwardLinkOptions` needs besides
  // `forward`. A prop that is added to `ForwardLinkOptionsProps` therefore gets there without a
  // change here.
  const { forward, onQuery, onToggle, onNote, onSend, onClose, onRetryDriveReach, ...links } = props;
  const { source, selected, note, sending, error } = forward;
  const canSend = !sending && selected.length > 0;
  // The shortcut isn't stopped by the disabled button, so `canSend` is checked in the callback
  // too. If a search is still to add a conversation, sending waits for it: Enter and then
  // Ctrl+Enter right after typing a name sends to that conversation as well.
  const { send, isWaiting } = useSubmitWhenAdded(() => canSend && onSend());
  // Listens on the whole dialog, so the shortcut works from the note as well as from the search
  // field. Plain Enter passes through, because it makes a new line in the note and chooses a row
  // in the search.
  const sendByKey = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    send();
  };
  return (
    <FormDialog
      opened
      hasMuch={!sending && note.trim() !== ''}
      onClose={() => !sending && onClose()}
      title={translator.__(source.kind ? 'recorder_send_to_chat' : 'chat_forward_message')}
      closeButtonProps={{ disabled: sending }}
      onKeyDown={sendByKey}
    >
      <div className={`${styles.body} ${roomFor(source)}`}>
        {error && (
          <Alert color="red" role="alert">
            {error}
          </Alert>
        )}
        <ForwardQuote source={source} />
        <ForwardTargets forward={forward} onQuery={onQuery} onToggle={onToggle} />
        <Textarea
          rows={2}
          maxLength={forwardNoteLimit(source)}
          aria-label={translator.__('chat_forward_note_placeholder')}
          placeholder={translator.__('chat_forward_note_placeholder')}
          dir="auto"
          disabled={sending}
          value={note}
          onChange={({ currentTarget }) => onNote(currentTarget.value)}
        />
        {source.kind === 'drive' && (
          <div className={styles.accessSpace}>
            {selected.length > 0 && (
              <ForwardDriveAccess forward={forward} onOpenToChats={links.onOpenToChats} onRetry={onRetryDriveReach} />
            )}
          </div>
        )}
        {isVideoSource(source) && <ForwardLinkOptions forward={forward} {...links} />}
        <div className={dialogStyles.buttons}>
          <Button variant="default" disabled={sending} onClick={onClose}>
            {translator.__('cancel_word')}
          </Button>
          <Button
            disabled={!canSend}
            loading={isWaiting}
            leftSection={<Icon icon={Send} size={16} />}
            title={isMacPlatform ? '⌘ ↵' : translateKeyNames('Ctrl+Enter')}
            onClick={send}
          >
            {translator.__(sending ? 'chat_sending' : 'send_word')}
          </Button>
        </div>
      </div>
    </FormDialog>
  );
}
