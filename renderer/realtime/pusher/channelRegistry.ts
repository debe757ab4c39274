import type { PushChannel } from './PushClient';
import { isRetryPending } from './pusherRetries';
import { pusherState } from './pusherState';

/**
 * Subscribes a channel and binds its events. If the channel is already open, returns it unchanged. The handlers stay
 * bound after a reconnect.
 */
export function openChannel(name: string, bindEvents: (channel: PushChannel) => void): PushChannel | null {
  const { client, channels } = pusherState;
  if (!client) return null;
  const held = channels.get(name);
  if (held) {
    // Subscribes again, in case the server has refused the channel before. If it is already subscribed, the library
    // does nothing.
    if (!isRetryPending(name)) client.subscribe(name);
    return held;
  }
  const channel = client.subscribe(name);
  // The library may return an old channel with its handlers, if the page left that channel before it was subscribed.
  // The old handlers must not run as well.
  channel.unbind_all();
  channel.bind('pusher:subscription_error', () => {
    // Tells the library that the server has refused the subscription. Otherwise, the library would wait for ever and
    // never retry.
    channel.subscriptionPending = false;
  });
  bindEvents(channel);
  channels.set(name, channel);
  return channel;
}

export function leaveChannel(name: string): void {
  const { client, channels } = pusherState;
  const channel = channels.get(name);
  if (!client || !channel) return;
  channels.delete(name);
  channel.unbind_all();
  // If the page leaves a channel while its subscription is pending, and the connection drops, the library may subscribe
  // the channel once more. The page must then leave it again.
  channel.bind('pusher:subscription_succeeded', () => client.unsubscribe(name));
  client.unsubscribe(name);
}
