import { DateTime } from '../../foundation/dates/DateTime';
import { translator } from '../../foundation/text/translator';
import type { Message } from '../../server/chatAdapters/records';
import { DeliveryGlyph, type DeliveryState } from './deliveryGlyphs';
import styles from './menu.module.css';

/** A message with its delivery state, as `applyReadTicks` returns it. */
export type TickedMessage = Message & { isDeliveredToDevice?: boolean };

interface MessageTimeStatusProps {
  msg: TickedMessage;
  /** True to show the delivery state, which only the author may see. */
  showStatus: boolean;
  /** True for notes to oneself. Their delivery state is shown only while sending and after a failure. */
  hideStatus?: boolean;
}

function deliveryOf(msg: TickedMessage, hideStatus: boolean): DeliveryState | null {
  const { isSendFailed, isDelivered, isDeliveredToDevice, isSeen, isGroupChat } = msg;
  if (isSendFailed) return 'failed';
  if (typeof isDelivered !== 'boolean') return 'sending';
  if (hideStatus) return null;
  // In a group, "seen" would be misleading if only one person has read the message.
  if (isSeen && !isGroupChat) return 'seen';
  return isDeliveredToDevice || isSeen ? 'delivered' : 'sent';
}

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
