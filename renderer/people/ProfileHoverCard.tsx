import { Textarea } from '@mantine/core';
import { Check, MessageSquare, UserRound } from 'lucide-react';
import { type Dispatch, type KeyboardEvent, type SetStateAction, useEffect, useRef, useState } from 'react';
import { maxLengthTextBox } from '../composer/draftLength';
import { Icon } from '../foundation/controls/Icon';
import { FormDialog } from '../foundation/dialogs/FormDialog';
import { translator } from '../foundation/text/translator';
import styles from './ProfileHoverCard.module.css';
import { type ShownPerson, UserRow } from './rows/UserRow';
import { UserStatusIndicator } from './UserStatusIndicator';

const SENT_MS = 3000;

interface ProfileHoverCardProps {
  person: ShownPerson & { id: number };
  isConnected: boolean;
  /**
   * True when neither a chat with the person nor their name is known, for example because their account was deleted.
   */
  isDeactivated: boolean;
  /**
   * The button that opens the chat. Absent when the card has a message field instead (`onSend`), or when the user can't
   * chat with this person.
   */
  chat?: { label: string; open: () => void };
  /** Sends a text to the existing direct chat. Resolves to false when the text was not accepted. */
  onSend?: (text: string) => Promise<boolean>;
  onOpenProfile: () => void;
  onClose: () => void;
}

interface QuickMessageProps {
  text: string;
  setText: Dispatch<SetStateAction<string>>;
  onSend: (text: string) => Promise<boolean>;
}

function QuickMessage({ text, setText, onSend }: QuickMessageProps) {
  const [isSent, setSent] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  const send = async () => {
    const typed = text.trim();
    if (!typed) return;
    setText('');
    setSent(true);
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setSent(false), SENT_MS);
    if (await onSend(typed)) return;
    setSent(false);
    setText((since) => [typed, since].filter(Boolean).join('\n'));
  };
  const sendByKey = (event: KeyboardEvent) => {
    // Enter also confirms a composed character, for example in Japanese. That must not send the text.
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    void send();
  };
  return (
    <div className={styles.writing}>
      <Textarea
        data-autofocus
        rows={3}
        dir="auto"
        maxLength={maxLengthTextBox}
        aria-label={translator.__('send_a_chat')}
        placeholder={translator.__('send_a_chat')}
        value={text}
        onChange={({ currentTarget }) => setText(currentTarget.value)}
        onKeyDown={sendByKey}
      />
      <p className={styles.sent} role="status">
        {isSent && (
          <>
            <Icon icon={Check} size={14} />
            {translator.__('message_sent')}
          </>
        )}
      </p>
    </div>
  );
}

export function ProfileHoverCard(props: ProfileHoverCardProps) {
  const { person, isConnected, isDeactivated, chat, onSend, onOpenProfile, onClose } = props;
  const [text, setText] = useState('');
  const hasText = text.trim() !== '';
  const openProfile = () => {
    onOpenProfile();
    // The profile opens in the browser. If the user has typed a message, this dialog stays open, so that the message
    // isn't lost.
    if (!hasText) onClose();
  };
  return (
    <FormDialog
      opened
      hasMuch={hasText}
      isPassing={!hasText}
      closeOnClickOutside={!hasText}
      size="sm"
      onClose={onClose}
      title={
        <span className={styles.person}>
          <UserRow
            user={person}
            svgSize={40}
            showBadge
            showLookaheadValue
            isConnectedToSocket={isConnected}
            statusSlot={<UserStatusIndicator userId={person.id} />}
          />
        </span>
      }
    >
      {!isDeactivated && (
        <>
          <div className={styles.entries}>
            <button type="button" className={styles.entry} onClick={openProfile}>
              <Icon icon={UserRound} /> {translator.__('view_profile')}
            </button>
            {chat && (
              <button type="button" className={styles.entry} onClick={chat.open}>
                <Icon icon={MessageSquare} /> {chat.label}
              </button>
            )}
          </div>
          {onSend && <QuickMessage text={text} setText={setText} onSend={onSend} />}
        </>
      )}
    </FormDialog>
  );
}
