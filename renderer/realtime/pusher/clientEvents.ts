import { subscribeRoom } from './chatChannels';
import {
  canBeTold,
  presenceChannels,
  reserveSendTime,
  SEND_SPACING_MS,
  setSelfPresence,
  tellPresenceState,
} from './idleAnnouncements';
import type { PushChannel } from './PushClient';
import { type Id, pusherState } from './pusherState';

const DELIVERED_WAIT_MS = 10_000;

const selfId = () => pusherState.context?.currentUserId || null;

/** The service throws away what comes before a channel is subscribed. */
const tell = (channel: PushChannel | undefined, event: string, data: Record<string, unknown>): boolean =>
  Boolean(channel?.subscribed && channel.trigger(event, data));

export function triggerTyping(roomId?: Id | null, name?: string | null): boolean {
  const userId = selfId();
  if (!roomId || !userId) return false;
  const channel = pusherState.channels.get(`presence-room-${roomId}`);
  return tell(channel, 'client-typing', name ? { user_id: userId, name } : { user_id: userId });
}

export function triggerRead(roomId?: Id | null, messageId?: Id | null): boolean {
  const userId = selfId();
  if (!roomId || !messageId || !userId) return false;
  const channel = pusherState.channels.get(`private-room-${roomId}`);
  return tell(channel, 'client-read', { user_id: userId, last_read_message_id: messageId });
}

/** Sends as soon as the room's channel is subscribed, unless that takes too long to be of use. */
export function triggerDelivered(roomId?: Id | null, messageId?: Id | null): boolean {
  const userId = selfId();
  if (!roomId || !messageId || !userId) return false;
  const channel = subscribeRoom(roomId);
  if (!channel) return false;
  const send = () => tell(channel, 'client-delivered', { user_id: userId, last_delivered_message_id: messageId });
  if (channel.subscribed) return send();

  const settle = () => {
    clearTimeout(timer);
    channel.unbind('pusher:subscription_succeeded', sendOnce);
    channel.unbind('pusher:subscription_error', settle);
  };
  const sendOnce = () => {
    settle();
    send();
  };
  const timer = setTimeout(settle, DELIVERED_WAIT_MS);
  channel.bind('pusher:subscription_succeeded', sendOnce);
  channel.bind('pusher:subscription_error', settle);
  return true;
}

/** Tells everybody who shares a room with the person, one channel after the other; gives how many there are. */
export function broadcastPresenceState(state: string): number {
  setSelfPresence(state === 'idle' ? 'idle' : 'active');
  if (!selfId()) return 0;
  const channels = presenceChannels().filter(canBeTold);
  for (const [index, channel] of channels.entries()) {
    setTimeout(() => tellPresenceState(channel), index * SEND_SPACING_MS);
  }
  reserveSendTime(Date.now() + channels.length * SEND_SPACING_MS);
  return channels.length;
}
