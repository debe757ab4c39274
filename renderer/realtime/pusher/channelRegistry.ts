import type { PushChannel } from './PushClient';
import { isRetryPending } from './pusherRetries';
import { pusherState } from './pusherState';

/**
 * Subscribes a channel and adds its event handlers, which remain after a reconnect. If the channel is already open,
 * returns it without adding handlers.
 */
export function openChannel(name: string, bindEvents: (channel: PushChannel) => void): PushChannel | null {
  const { client, channels } = pusherState;
  if (!client) return null;
  const held = channels.get(name);
  if (held) {
    // The server may have refused the channel before, so it is subscribed again. The library ignores this if the
    // channel is already subscribed.
    if (!isRetryPending(name)) client.subscribe(name);
    return held;
  }
  const channel = client.subscribe(name);
  // If the page left this channel before its subscription was complete, the library returns the old channel object. Its
  // old handlers must not run again.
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
