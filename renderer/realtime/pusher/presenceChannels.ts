import { log } from '../../foundation/log/log';
import { inUseSeconds } from '../presence/activityTracker';
import { leaveChannel, openChannel } from './channelRegistry';
import { toPayload, userOf } from './chatEvents';
import { dispatchRealtime } from './dispatchRealtime';
import {
  announceIdle,
  contradictIdle,
  forgetIdleAnnouncement,
  presenceChannels,
  scheduleIdleAfterJoin,
} from './idleAnnouncements';
import type { PushChannel } from './PushClient';
import { isRetryPending } from './pusherRetries';
import { type Id, isSelf, pusherState } from './pusherState';

/**
 * Rooms whose presence channel the push service refuses, for example because they have too many members. Retrying would
 * not help.
 */
const unavailableRooms = new Set<string>();

const PREFIX = 'presence-room-';
const roomIdOf = ({ name }: PushChannel) => name.slice(PREFIX.length);

export const forgetUnavailableRooms = () => unavailableRooms.clear();
export const getPresenceUnavailableRoomIds = (): string[] => [...unavailableRooms];

/**
 * Returns the rooms whose presence channels are open, in the order in which they were opened. Some subscriptions may
 * still be pending.
 */
export const getPresenceRoomIds = (): string[] => presenceChannels().map(roomIdOf);

function onSubscribed(channel: PushChannel, roomId: string, event: unknown): void {
  log.info('[Presence/P1] subscription_succeeded', channel.name);
  const people = toPayload(toPayload(event).members ?? channel.members?.members);
  const members = Object.entries(people).map(([id, info]) => ({ id, info }));
  log.info(
    '[Presence/P1] presence snapshot',
    channel.name,
    members.map(({ id }) => id),
  );
  dispatchRealtime('presenceSnapshot', roomId, members);
  announceIdle(channel, false);
}

function onRefused(channel: PushChannel, roomId: string, error: unknown): void {
  log.error('[Presence/P1] subscription_error', channel.name, error);
  if (isRetryPending(channel.name)) return;
  unsubscribePresence(roomId);
  // An `AuthError` comes from the company's server, which may allow this user to join later. A refusal by the push
  // service itself is permanent.
  if (toPayload(error).type !== 'AuthError') unavailableRooms.add(roomId);
}

const memberId = (member: unknown): string | undefined => {
  const { id, user_id: userId } = toPayload(member);
  return id || userId ? String(id || userId) : undefined;
};

function bindPresenceEvents(channel: PushChannel): void {
  const roomId = roomIdOf(channel);
  /** Adds a handler for an event that another member of the room sends. */
  const onTold = (event: string, receive: (userId: unknown, data: Record<string, unknown>) => void) =>
    channel.bind(event, (data: unknown) => {
      const payload = toPayload(data);
      const userId = userOf(payload);
      if (userId && !isSelf(userId)) receive(userId, payload);
    });

  channel.bind('pusher:subscription_succeeded', (event: unknown) => onSubscribed(channel, roomId, event));
  channel.bind('pusher:subscription_error', (error: unknown) => onRefused(channel, roomId, error));
  channel.bind('pusher:member_added', (member: unknown) => {
    log.info('[Presence/P1] presence event member_added', channel.name, memberId(member));
    scheduleIdleAfterJoin(channel, memberId(member));
    dispatchRealtime('presenceMemberAdded', roomId, member);
  });
  channel.bind('pusher:member_removed', (member: unknown) => {
    log.info('[Presence/P1] presence event member_removed', channel.name, memberId(member));
    dispatchRealtime('presenceMemberRemoved', roomId, member);
  });
  onTold('client-typing', (userId, { name }) =>
    dispatchRealtime('typingChanged', roomId, userId, typeof name === 'string' ? name : undefined),
  );
  onTold('client-presence-state', (userId, { state }) =>
    dispatchRealtime('presenceStateChanged', userId, typeof state === 'string' ? state : 'active'),
  );
  // If the user has become idle on another device but is active on this one, the other members must still see them as
  // active.
  channel.bind('client-presence-state', (data: unknown) => {
    const payload = toPayload(data);
    if (isSelf(userOf(payload)) && payload.state === 'idle' && inUseSeconds() > 0) contradictIdle(channel);
  });
}

export function subscribePresence(roomId?: Id | null): PushChannel | null {
  if (!roomId) return null;
  const room = String(roomId);
  if (!pusherState.client) {
    pusherState.deferred.presenceRooms.add(room);
    return null;
  }
  if (unavailableRooms.has(room)) return null;
  return openChannel(`${PREFIX}${room}`, (channel) => {
    log.info('[Presence/P1] subscribing to channel', channel.name);
    bindPresenceEvents(channel);
  });
}

export function unsubscribePresence(roomId: Id): void {
  const room = String(roomId);
  pusherState.deferred.presenceRooms.delete(room);
  forgetIdleAnnouncement(`${PREFIX}${room}`);
  leaveChannel(`${PREFIX}${room}`);
}
