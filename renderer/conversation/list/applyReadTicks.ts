import type { Message } from '../../server/chatAdapters/records';
import type { TickedMessage } from '../menu/MessageTimeStatus';

type Ticks = Pick<Message, 'isDelivered' | 'isSeen'> & { isDeliveredToDevice: boolean };

function ticksOf(message: TickedMessage, highestRead: number | null, highestDelivered: number | null): Ticks {
  const { id, serverId, isSeen, isSendFailed } = message;
  const reached = (highest: number | null) => serverId !== null && highest !== null && highest >= serverId;
  const isRead = reached(highestRead);
  const isOnDevice = Boolean(message.isDeliveredToDevice || reached(highestDelivered) || isRead || isSeen);
  const isOnServer = serverId !== null && !id.startsWith('pending_') && !isSendFailed;
  const isDelivered = message.isDelivered ?? (isOnServer || isOnDevice || null);
  return {
    isSeen: isSeen || isRead,
    isDelivered: !isSeen && isRead ? true : isDelivered,
    isDeliveredToDevice: isOnDevice,
  };
}

/**
 * The last result of `applyReadTicks` for each message. As long as nothing has changed, the same object is returned, so
 * that React doesn't render the row again.
 */
const ticked = new WeakMap<Message, TickedMessage>();

const hasTicks = (message: TickedMessage, ticks: Ticks): boolean =>
  message.isSeen === ticks.isSeen &&
  message.isDelivered === ticks.isDelivered &&
  Boolean(message.isDeliveredToDevice) === ticks.isDeliveredToDevice;

/** Adds the delivery state to the user's own message: sent, received by others, or read by others. */
export function applyReadTicks(
  message: TickedMessage,
  highestRead: number | null,
  highestDelivered: number | null,
): TickedMessage {
  const ticks = ticksOf(message, highestRead, highestDelivered);
  if (hasTicks(message, ticks)) return message;
  const last = ticked.get(message);
  if (last && hasTicks(last, ticks)) return last;
  const copy = { ...message, ...ticks };
  ticked.set(message, copy);
  return copy;
}
