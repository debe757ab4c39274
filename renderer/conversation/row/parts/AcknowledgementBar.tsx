/*
 * Draws the strip that belongs to a message that is important or wants a read receipt, and nothing
 * for other messages. A mark says which kind of confirmation is asked for, and a status beside it
 * depends on who is looking. A reader gets a button to confirm with and, afterwards, a line that
 * says so. The sender sees the delivery state in a direct chat, or a count that opens the report
 * in a group. No state is kept here, so a click changes the strip only when the parent passes in a
 * changed message.
 */
import { Check, MessageCircleCheck, Star } from 'lucide-react';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { whenLabel } from '../../../foundation/dates/whenLabels';
import { fillTemplate } from '../../../foundation/text/fillTemplate';
import { translator } from '../../../foundation/text/translator';
import type { Message } from '../../../server/chatAdapters/records';
import { parseReceiptTime } from '../../text/messageText';
import styles from './rowParts.module.css';

interface AcknowledgementBarProps {
  message: Message;
  isOwn: boolean;
  onAcknowledge: () => void;
  onOpenReport: () => void;
}

const GLYPH = 14;

/** Returns a text that says whether the message was delivered or read, with the time if it is known. */
function stateAt(time: Message['msgAckAt'], { createdAt }: Message, whenKey: string, key: string): string {
  const at = parseReceiptTime(time);
  return at ? whenLabel(whenKey, at, createdAt ?? undefined) : translator.__(key);
}

function directState(message: Message): string {
  // Because of `||`, an empty or zero `lastAckAt` counts as missing, and `msgAckAt` is tried next.
  const readAt = message.lastAckAt || message.msgAckAt;
  // One participant in the count is enough for "read", even without a time. The text then simply
  // has no time in it.
  return message.workflowParticipantsCount > 0 || readAt
    ? stateAt(readAt, message, 'chat_read_when', 'chat_read')
    : stateAt(message.deliveredAt, message, 'chat_delivered_when', 'delivered_word');
}

function Mark({ message: { isImportant, markAsAcked }, isOwn }: Pick<AcknowledgementBarProps, 'message' | 'isOwn'>) {
  // Importance wins: a message that is important and also wants a receipt gets only the star.
  if (isImportant) {
    return (
      <span className={`${styles.badge} ${styles.important}`}>
        <Icon icon={Star} size={GLYPH} fill="currentColor" />
        {translator.__('important_message')}
      </span>
    );
  }
  // Until the reader confirms, the button in Status already asks for the receipt, so the mark
  // would repeat it.
  if (!isOwn && !markAsAcked) return null;
  const title = translator.__('set_read_receipt_required');
  return (
    <span role="img" className={`${styles.mark} ${styles.done}`} title={title} aria-label={title}>
      <Icon icon={MessageCircleCheck} size={GLYPH} />
    </span>
  );
}

function Status({ message, isOwn, onAcknowledge, onOpenReport }: AcknowledgementBarProps) {
  // A failed message has reached nobody, and its row already says that it could not be sent. So nothing is shown here.
  if (message.isSendFailed) return null;
  if (isOwn && !message.isGroupChat) return <span>{directState(message)}</span>;
  if (isOwn) {
    // With 0 readers out of 11, the button says "Read by 0/11".
    const counts = { read: message.workflowParticipantsCount, total: message.ackEligibleCount };
    return (
      <button type="button" className={controls.link} onClick={onOpenReport}>
        {fillTemplate('read_by_count', counts)}
      </button>
    );
  }
  // Own messages have returned above, so from here on the user is a reader.
  if (message.markAsAcked) {
    return (
      <span className={styles.mark}>
        <Icon icon={Check} size={GLYPH} />
        {stateAt(message.msgAckAt, message, 'chat_read_by_you_when', 'chat_read_by_you')}
      </span>
    );
  }
  const { isImportant } = message;
  return (
    <button
      type="button"
      className={`${styles.pill} ${isImportant ? styles.danger : styles.success}`}
      onClick={onAcknowledge}
    >
      {translator.__(isImportant ? 'mark_as_read' : 'click_to_read')}
    </button>
  );
}

/**
 * Shown with messages that must be confirmed. The reader can confirm the message here, and the sender sees who has
 * confirmed it.
 */
export function AcknowledgementBar(props: AcknowledgementBarProps) {
  const { message, isOwn } = props;
  if (!message.isImportant && !message.isReadReceipt) return null;
  return (
    <div className={`${styles.strip} ${isOwn ? styles.atEnd : ''}`}>
      <Mark message={message} isOwn={isOwn} />
      <Status {...props} />
    </div>
  );
}
