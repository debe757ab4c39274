import { subscribeRoom } from './chatChannels';
import { broadcast, canReachOthers, presenceChannels, setSelfPresence } from './idleAnnouncements';
import type { PushChannel } from './PushClient';
import { type Id, pusherState } from './pusherState';

const DELIVERED_WAIT_MS = 10_000;

const selfId = () => pusherState.context?.currentUserId || null;

/**
 * Sends an event to the other members of a channel. Returns false if the channel isn't subscribed, because the push
 * service would drop the event.
 */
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

/**
 * Tells the room's members that a message has reached this user. If the room's channel isn't subscribed yet, waits for
 * that, but at most `DELIVERED_WAIT_MS`.
 */
export function triggerDelivered(roomId?: Id | null, messageId?: Id | null): boolean {
  const userId = selfId();
  if (!roomId || !messageId || !userId) return false;
  const channel = subscribeRoom(roomId);
  if (!channel) return false;
  const send = () => tell(channel, 'client-delivered', { user_id: userId, last_delivered_message_id: messageId });
  if (channel.subscribed) return send();

  const askedAt = Date.now();
  const stopWaiting = () => {
    channel.unbind('pusher:subscription_succeeded', sendInTime);
    channel.unbind('pusher:subscription_error', stopWaiting);
  };
  const sendInTime = () => {
    stopWaiting();
    if (Date.now() - askedAt <= DELIVERED_WAIT_MS) send();
  };
  channel.bind('pusher:subscription_succeeded', sendInTime);
  channel.bind('pusher:subscription_error', stopWaiting);
  return true;
}

/** Reports the user's presence to every room with other members, one after the other. Returns the number of rooms. */
export function broadcastPresenceState(state: string): number {
  setSelfPresence(state === 'idle' ? 'idle' : 'active');
  if (!selfId()) return 0;
  const channels = presenceChannels().filter(canReachOthers);
  broadcast(channels);
  return channels.length;
}
