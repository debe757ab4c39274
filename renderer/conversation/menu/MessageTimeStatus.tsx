import { DateTime } from '../../foundation/dates/DateTime';
import { translator } from '../../foundation/text/translator';
import type { Message } from '../../server/chatAdapters/records';
import { DeliveryGlyph, type DeliveryState } from './deliveryGlyphs';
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

function deliveryOf(msg: TickedMessage, hideStatus: boolean): DeliveryState | null {
  const { isSendFailed, isDelivered, isDeliveredToDevice, isSeen, isGroupChat } = msg;
  if (isSendFailed) return 'failed';
  if (typeof isDelivered !== 'boolean') return 'sending';
  if (hideStatus) return null;
  // In a group, one reader among many says little.
  if (isSeen && !isGroupChat) return 'seen';
  return isDeliveredToDevice || isSeen ? 'delivered' : 'sent';
}

/** When a message was written, and how far it has come. */
export function MessageTimeStatus({ msg, showStatus, hideStatus = false }: MessageTimeStatusProps) {
  const delivery = showStatus ? deliveryOf(msg, hideStatus) : null;
  return (
    <span className={styles.time}>
      {msg.isEdited && `${translator.__('edited_word')} • `}
      <time>{new DateTime(msg.createdAt ?? 0).showTime()}</time>
      {delivery && <DeliveryGlyph state={delivery} />}
    </span>
  );
}
