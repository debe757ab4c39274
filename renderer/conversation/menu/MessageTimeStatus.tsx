import { Check, CheckCheck, Clock, type LucideIcon } from 'lucide-react';
import { AppTooltip } from '../../foundation/controls/AppTooltip';
import { Icon } from '../../foundation/controls/Icon';
import { DateTime } from '../../foundation/dates/DateTime';
import { translator } from '../../foundation/text/translator';
import type { Message } from '../../server/chatAdapters/records';
import styles from './menu.module.css';

/** With its read ticks applied. */
export type TickedMessage = Message & { isDeliveredToDevice?: boolean };

interface MessageTimeStatusProps {
  msg: TickedMessage;
  /** Whether the message went out and arrived, which only its author is told. */
  showStatus: boolean;
  /** For notes to oneself: only what went wrong or is still under way. */
  hideStatus?: boolean;
}

interface Status {
  label: string;
  icon: LucideIcon;
  look?: string;
}

function statusOf(msg: TickedMessage, hideStatus: boolean): Status | null {
  const { isSendFailed, isDelivered, isDeliveredToDevice, isSeen, isGroupChat } = msg;
  if (isSendFailed) return { label: 'send_failed', icon: Clock, look: styles.failed };
  if (typeof isDelivered !== 'boolean') return { label: 'sending', icon: Clock };
  if (hideStatus) return null;
  // In a group, one reader among many says little.
  if (isSeen && !isGroupChat) return { label: 'seen_word', icon: CheckCheck, look: styles.seen };
  if (isDeliveredToDevice || isSeen) return { label: 'delivered_word', icon: CheckCheck };
  return { label: 'sent', icon: Check };
}

/** When a message was written, and how far it has come. */
export function MessageTimeStatus({ msg, showStatus, hideStatus = false }: MessageTimeStatusProps) {
  const status = showStatus ? statusOf(msg, hideStatus) : null;
  const statusId = `msg-status-${msg.id}`;
  return (
    <span className={styles.time}>
      {msg.isEdited && `${translator.__('edited_word')} • `}
      <time>{new DateTime(msg.createdAt ?? 0).showTime()}</time>
      {status && (
        <>
          <span id={statusId} role="img" aria-label={translator.__(status.label)} className={status.look}>
            <Icon icon={status.icon} size={14} />
          </span>
          <AppTooltip target={statusId}>{translator.__(status.label)}</AppTooltip>
        </>
      )}
    </span>
  );
}
