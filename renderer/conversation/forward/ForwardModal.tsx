import { Alert, Button, Modal, Textarea } from '@mantine/core';
import { Send } from 'lucide-react';
import type { KeyboardEvent } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { isMacPlatform } from '../../foundation/isMacPlatform';
import { translator } from '../../foundation/text/translator';
import { FORWARD_NOTE_LIMIT, type ForwardState, type ForwardTarget } from '../actions/messageActionsSlice';
import styles from './ForwardModal.module.css';
import { ForwardQuote } from './ForwardQuote';
import { ForwardTargets } from './ForwardTargets';

interface ForwardModalProps {
  forward: ForwardState;
  onQuery: (query: string) => void;
  onToggle: (target: ForwardTarget) => void;
  onNote: (note: string) => void;
  onSend: () => void;
  onClose: () => void;
}

/**
 * Asks which conversations something goes to. Recordings, captures and files of the drive get their own title here and
 * their choices (who may open them, which link) between the note and the buttons.
 */
export function ForwardModal({ forward, onQuery, onToggle, onNote, onSend, onClose }: ForwardModalProps) {
  const { source, selected, note, sending, error } = forward;
  const canSend = !sending && selected.length > 0;
  const sendByKey = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    if (canSend) onSend();
  };
  return (
    <Modal
      opened
      onClose={() => !sending && onClose()}
      title={translator.__('chat_forward_message')}
      closeButtonProps={{ 'aria-label': translator.__('close_word'), disabled: sending }}
      onKeyDown={sendByKey}
    >
      <div className={styles.body}>
        {error && (
          <Alert color="red" role="alert">
            {error}
          </Alert>
        )}
        <ForwardQuote source={source} />
        <ForwardTargets forward={forward} onQuery={onQuery} onToggle={onToggle} />
        <Textarea
          rows={2}
          maxLength={FORWARD_NOTE_LIMIT}
          aria-label={translator.__('chat_forward_note_placeholder')}
          placeholder={translator.__('chat_forward_note_placeholder')}
          dir="auto"
          disabled={sending}
          value={note}
          onChange={({ currentTarget }) => onNote(currentTarget.value)}
        />
        <div className={styles.buttons}>
          <Button variant="default" disabled={sending} onClick={onClose}>
            {translator.__('cancel_word')}
          </Button>
          <Button
            disabled={!canSend}
            leftSection={<Icon icon={Send} size={16} />}
            title={isMacPlatform ? '⌘ ↵' : 'Ctrl+Enter'}
            onClick={onSend}
          >
            {translator.__(sending ? 'chat_sending' : 'send_word')}
          </Button>
        </div>
      </div>
    </Modal>
  );
}
