import type { PushChannel } from './PushClient';
import { isRetryPending } from './pusherRetries';
import { pusherState } from './pusherState';

/** A channel that the page holds already comes back as it is; its handlers live through every reconnect. */
export function openChannel(name: string, bindEvents: (channel: PushChannel) => void): PushChannel | null {
  const { client, channels } = pusherState;
  if (!client) return null;
  const held = channels.get(name);
  if (held) {
    // The channel may have been refused before; the library does nothing for one that is subscribed.
    if (!isRetryPending(name)) client.subscribe(name);
    return held;
  }
  const channel = client.subscribe(name);
  // A channel that was left before it was subscribed comes back with what was bound to it.
  channel.unbind_all();
  channel.bind('pusher:subscription_error', () => {
    // The library takes a refusal by the service itself for a subscription under way, and would never try again.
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
  // When a channel is left while its subscription is under way and the connection drops, the library subscribes it once
  // more.
  channel.bind('pusher:subscription_succeeded', () => client.unsubscribe(name));
  client.unsubscribe(name);
}
