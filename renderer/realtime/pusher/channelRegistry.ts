import type { PushChannel } from './PushClient';
import { isRetryPending } from './pusherRetries';
import { pusherState } from './pusherState';

/** Subscribes a channel. Returns a channel that is already open as it is. The handlers stay bound after a reconnect. */
export function openChannel(name: string, bindEvents: (channel: PushChannel) => void): PushChannel | null {
  const { client, channels } = pusherState;
  if (!client) return null;
  const held = channels.get(name);
  if (held) {
    // Subscribes again, in case the channel was refused. For a subscribed channel, the library does nothing.
    if (!isRetryPending(name)) client.subscribe(name);
    return held;
  }
  const channel = client.subscribe(name);
  // If the channel was left before it was subscribed, the library returns it with its old handlers.
  channel.unbind_all();
  channel.bind('pusher:subscription_error', () => {
    // After a refusal by the push service, the library would consider the subscription as still pending and never try
    // again.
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
  // If a channel is left while its subscription is pending and the connection drops, the library subscribes it again.
  channel.bind('pusher:subscription_succeeded', () => client.unsubscribe(name));
  client.unsubscribe(name);
}
