import type { PushChannel } from './PushClient';
import { pusherState } from './pusherState';

type Timer = ReturnType<typeof setTimeout>;

const SEND_SPACING_MS = 200;
const REPEAT_AFTER_MS = 60_000;
const QUIET_AFTER_JOIN_MS = 5000;
const LONGEST_JOIN_WAIT_MS = 15_000;

interface Announcement {
  timer?: Timer;
  /**
   * Time of the last `announceIdle` event on this channel since the user became idle. Negative infinity if there was
   * none.
   */
  sentAt: number;
}

interface JoinWatch {
  timer?: Timer;
  firstJoin: number;
  lastJoin: number;
  channels: Set<string>;
}

let selfState: 'active' | 'idle' = 'active';
/**
 * Earliest time for the next `announceIdle` event on any presence channel. The push service refuses events that follow
 * each other too fast.
 */
let nextFreeTime = 0;
let broadcasts: Timer[] = [];
const announcements = new Map<string, Announcement>();
const joinWatches = new Map<string, JoinWatch>();

export const presenceChannels = (): PushChannel[] =>
  [...pusherState.channels.values()].filter(({ name }) => name.startsWith('presence-'));

/**
 * Returns how many other members a presence channel has. 0 until the push service has sent the list of members.
 * Undefined for other channels.
 */
function othersIn({ members }: PushChannel): number | undefined {
  return typeof members?.count === 'number' ? Math.max(0, members.count - 1) : undefined;
}

/** True when the channel is subscribed and may have other members. */
export const canReachOthers = (channel: PushChannel): boolean => channel.subscribed && othersIn(channel) !== 0;

function sendPresenceState(channel: PushChannel): void {
  const userId = pusherState.context?.currentUserId;
  if (channel.subscribed) channel.trigger('client-presence-state', { user_id: userId, state: selfState });
}

/**
 * Called when another of the user's devices has reported them as idle. If the user is active on this device, reports
 * them as active again.
 */
export function contradictIdle(channel: PushChannel): void {
  if (selfState === 'active') sendPresenceState(channel);
}

/** Sets the user's presence, and cancels the events that would still report the previous one. */
export function setSelfPresence(state: 'active' | 'idle'): void {
  selfState = state;
  const planned = [...announcements.values(), ...joinWatches.values()].map(({ timer }) => timer);
  for (const timer of [...broadcasts, ...planned]) clearTimeout(timer);
  announcements.clear();
  joinWatches.clear();
}

/**
 * Sends the user's presence to the channels one after the other. Later `announceIdle` events wait until all channels
 * have received it.
 */
export function broadcast(channels: readonly PushChannel[]): void {
  broadcasts = channels.map((channel, index) => setTimeout(() => sendPresenceState(channel), index * SEND_SPACING_MS));
  nextFreeTime = Math.max(nextFreeTime, performance.now() + channels.length * SEND_SPACING_MS);
}

export function resetIdleAnnouncements(): void {
  setSelfPresence('active');
  nextFreeTime = 0;
}

export function forgetIdleAnnouncement(channel: string): void {
  clearTimeout(announcements.get(channel)?.timer);
  announcements.delete(channel);
}

function send(channel: PushChannel, announcement: Announcement): void {
  announcement.timer = undefined;
  if (selfState !== 'idle' || pusherState.channels.get(channel.name) !== channel || !canReachOthers(channel)) return;
  announcement.sentAt = performance.now();
  sendPresenceState(channel);
}

function takeSendSlot(channel: PushChannel, announcement: Announcement): void {
  const now = performance.now();
  const slot = Math.max(now, nextFreeTime);
  nextFreeTime = slot + SEND_SPACING_MS;
  if (slot <= now) send(channel, announcement);
  else announcement.timer = setTimeout(() => send(channel, announcement), slot - now);
}

/**
 * Tells the members of a channel that the user is idle. `afterJoin` is true when somebody else has just joined. The
 * event is then sent at most once a minute.
 */
export function announceIdle(channel: PushChannel, afterJoin: boolean): void {
  if (selfState !== 'idle' || othersIn(channel) === 0) return;
  let announcement = announcements.get(channel.name);
  if (!announcement) {
    announcement = { sentAt: Number.NEGATIVE_INFINITY };
    announcements.set(channel.name, announcement);
  }
  const current = announcement;
  if (current.timer !== undefined) return;
  const wait = afterJoin ? current.sentAt + REPEAT_AFTER_MS - performance.now() : 0;
  if (wait <= 0) takeSendSlot(channel, current);
  else current.timer = setTimeout(() => takeSendSlot(channel, current), wait);
}

/**
 * Tells a colleague who has come online that the user is idle. All members of a room receive this event, so it is sent
 * only to the smallest shared room.
 */
function announceToJoiner(key: string, { channels, lastJoin }: JoinWatch): void {
  joinWatches.delete(key);
  const shared = presenceChannels().filter((channel) =>
    channel.members && !key.startsWith('channel:') ? channel.members.get(key) : channels.has(channel.name),
  );
  if (shared.some(({ name }) => (announcements.get(name)?.sentAt ?? 0) > lastJoin)) return;
  const sizeOf = (channel: PushChannel) => othersIn(channel) ?? Number.POSITIVE_INFINITY;
  const [first, ...others] = shared;
  if (first)
    announceIdle(
      others.reduce((least, each) => (sizeOf(each) < sizeOf(least) ? each : least), first),
      true,
    );
}

/** Waits until a colleague who comes online has joined all shared rooms, then tells them that the user is idle. */
export function scheduleIdleAfterJoin(channel: PushChannel, memberId?: string): void {
  if (selfState !== 'idle') return;
  const now = performance.now();
  const key = memberId ?? `channel:${channel.name}`;
  let watch = joinWatches.get(key);
  if (!watch) {
    watch = { firstJoin: now, lastJoin: now, channels: new Set() };
    joinWatches.set(key, watch);
  }
  const current = watch;
  current.lastJoin = now;
  current.channels.add(channel.name);
  clearTimeout(current.timer);
  const wait = Math.max(0, Math.min(QUIET_AFTER_JOIN_MS, current.firstJoin + LONGEST_JOIN_WAIT_MS - now));
  current.timer = setTimeout(() => announceToJoiner(key, current), wait);
}
