import { log } from '../../foundation/log/log';
import { leaveChannel, openChannel } from './channelRegistry';
import { bindEvents, inboxEvents, roomEvents, settingsEvents, toPayload } from './chatEvents';
import { dispatchRealtime } from './dispatchRealtime';
import { forgetIdleAnnouncement } from './idleAnnouncements';
import type { PushChannel } from './PushClient';
import { reconnectWaitMs, retryAllSubscriptions, retrySubscriptionLater, scheduleResync } from './pusherRetries';
import { type Id, pusherState } from './pusherState';

/** Number of successive failures to subscribe the inbox channel, which reports new messages in all the user's rooms. */
let inboxErrors = 0;
let wasInboxSubscribed = false;

export function resetInbox(): void {
  inboxErrors = 0;
  wasInboxSubscribed = false;
}

function onInboxError(channel: PushChannel, error: unknown): void {
  log.error('[tarnisPusher] inbox subscription_error', channel.name, error);
  inboxErrors += 1;
  retrySubscriptionLater(channel.name, reconnectWaitMs(inboxErrors));
}

function onInboxSubscribed(): void {
  const isFirst = !wasInboxSubscribed;
  // Other channels may have failed for the same reason as the inbox channel. Those that have no retry timer are
  // subscribed again now.
  if (inboxErrors > 0) retryAllSubscriptions({ alsoWaiting: false });
  inboxErrors = 0;
  wasInboxSubscribed = true;
  // Loads the chats again, because events before this subscription were missed. The page's first subscription needs
  // this only if the room list was requested before it.
  if (!isFirst) scheduleResync();
  else if (dispatchRealtime('firstSubscribeNeedsCatchUp')) scheduleResync({ firstSubscribeOnly: true });
}

export function subscribeInbox(userId?: Id | null, businessId?: Id | null): PushChannel | null {
  if (!userId || !businessId) {
    console.error(
      `[tarnisPusher] subscribeInbox: missing id, refusing to subscribe (userId=${userId}, businessId=${businessId})`,
    );
    return null;
  }
  if (!pusherState.client) {
    pusherState.deferred.inboxes.chat = { subscribe: () => subscribeInbox(userId, businessId) };
    return null;
  }
  return openChannel(`private-user-inbox-${userId}-business-${businessId}`, (channel) => {
    bindEvents(channel, inboxEvents);
    channel.bind('pusher:subscription_error', (error: unknown) => onInboxError(channel, error));
    channel.bind('pusher:subscription_succeeded', onInboxSubscribed);
  });
}

export function subscribeBusinessSettings(businessId?: Id | null): PushChannel | null {
  if (!businessId) {
    log.error('[tarnisPusher] subscribeBusinessSettings: missing businessId, refusing to subscribe');
    return null;
  }
  if (!pusherState.client) {
    pusherState.deferred.inboxes.settings = { subscribe: () => subscribeBusinessSettings(businessId) };
    return null;
  }
  return openChannel(`private-business-${businessId}-chat-settings`, (channel) => bindEvents(channel, settingsEvents));
}

/** True when the page has requested a subscription of the room's channel, even if the server has refused it. */
export const hasAskedForRoom = (roomId: Id): boolean => pusherState.channels.has(`private-room-${roomId}`);

export function subscribeRoom(roomId?: Id | null): PushChannel | null {
  if (!roomId) return null;
  const room = String(roomId);
  if (!pusherState.client) {
    pusherState.deferred.rooms.add(room);
    return null;
  }
  return openChannel(`private-room-${room}`, (channel) => {
    bindEvents(channel, roomEvents, room);
    let wasRefused = false;
    channel.bind('pusher:subscription_error', () => {
      wasRefused = true;
    });
    channel.bind('pusher:subscription_succeeded', () => {
      dispatchRealtime('roomHeard', { roomId: room });
      if (wasRefused) scheduleResync();
      wasRefused = false;
    });
    channel.bind('ask_ai:typing', (data: unknown) => {
      if (toPayload(data).typing) dispatchRealtime('ensureTypingSweep');
    });
  });
}

export function unsubscribeRoom(roomId: Id): void {
  const room = String(roomId);
  pusherState.deferred.rooms.delete(room);
  pusherState.deferred.presenceRooms.delete(room);
  forgetIdleAnnouncement(`presence-room-${room}`);
  leaveChannel(`private-room-${room}`);
  leaveChannel(`presence-room-${room}`);
}
