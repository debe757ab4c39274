/*
 * Turns events of the push service into realtime actions. Each table maps an event name to an
 * action name and a function that builds the action's argument from the payload. `bindEvents`
 * connects a table to a channel: it looks up the event, cleans the payload's texts, builds the
 * argument and passes it to `dispatchRealtime`. An argument of null ends this path without an
 * action.
 */
import { withoutStackedMarks } from '../../foundation/text/withoutStackedMarks';
import { dispatchRealtime } from './dispatchRealtime';
import type { PushChannel } from './PushClient';
import { isSelf } from './pusherState';

type Payload = Record<string, unknown>;

/** Converts an event's payload to the argument of the realtime action. Null when the event must be ignored. */
type Argument = (payload: Payload, roomId: string | undefined) => Payload | null;

/**
 * Action names are plain strings that `dispatchRealtime` looks up at run time. A misspelled name
 * does nothing and isn't reported.
 */
type EventTable = Record<string, readonly [action: string, argument: Argument]>;

/**
 * Anything but an object becomes an empty payload, so the argument functions can read fields
 * without checking first.
 */
export const toPayload = (value: unknown): Payload =>
  typeof value === 'object' && value !== null ? (value as Payload) : {};

/** Limits the number of accents on each letter. A letter with dozens of accents would cover other lines. */
const withReadableTexts = (data: unknown): Payload =>
  JSON.parse(withoutStackedMarks(JSON.stringify(toPayload(data)))) as Payload;

export const userOf = (payload: Payload): unknown => payload.user_id ?? payload.userId;

/** Returns the room ID in the payload, or else the ID from the channel's name. */
const roomOf = (payload: Payload, roomId: string | undefined) => payload.room_id || payload.roomId || roomId;

const asSent: Argument = (payload) => payload;
/**
 * The payload comes last, so its own `roomId` wins over the channel's. A `room_id` is only carried
 * along: `{ room_id: 9 }` on the channel of room 7 keeps `roomId` 7.
 */
const inRoom: Argument = (payload, roomId) => ({ roomId, ...payload });

/**
 * Passes on only the room ID and drops the rest of the payload. Without a room ID, the event is
 * ignored.
 */
const aboutRoom: Argument = (payload, channelRoom) => {
  const roomId = roomOf(payload, channelRoom);
  return roomId ? { roomId } : null;
};

/**
 * Here the resolved ID comes last: `{ room_id: 9 }` on the channel of room 7 gives `roomId` 9,
 * unlike with `inRoom`.
 */
const withRoom: Argument = (payload, channelRoom) => {
  const roomId = roomOf(payload, channelRoom);
  return roomId ? { ...payload, roomId } : null;
};

const readMark = (payload: Payload, roomId: string | undefined, userId: unknown) => ({
  roomId,
  userId,
  lastReadMessageId: payload.last_read_message_id ?? payload.message_id,
});

/**
 * Ignores events that the user's other devices have sent, because these events are meant only for the other members.
 */
const fromOthers =
  (argument: (payload: Payload, roomId: string | undefined, userId: unknown) => Payload): Argument =>
  (payload, roomId) => {
    // An event that names no user is ignored too, since its sender can't be told apart from this
    // user.
    const userId = userOf(payload);
    return userId && !isSelf(userId) ? argument(payload, roomId, userId) : null;
  };

/**
 * This channel covers many rooms and is bound without a room ID, so the room must come from the
 * payload.
 */
export const inboxEvents: EventTable = {
  'inbox:unread-changed': ['inboxUnreadChanged', asSent],
  'message:created': ['messageCreated', (message) => ({ roomId: roomOf(message, undefined), message })],
  'room:deleted': ['roomDeleted', aboutRoom],
  'member:removed': ['memberRemoved', withRoom],
  'room:restored': ['roomRestored', aboutRoom],
  'member:role-changed': ['memberRoleChanged', withRoom],
  'threads:changed': ['threadsChanged', asSent],
  'reminder:due': ['reminderDue', asSent],
  'notice:interrupt': ['noticeInterrupt', asSent],
  'status:changed': ['ownStatusChanged', asSent],
  'scheduled_messages:changed': ['scheduledMessagesChanged', asSent],
};

export const settingsEvents: EventTable = { 'settings:updated': ['chatSettingsUpdated', asSent] };

/**
 * Some events are also in `inboxEvents` with the same action, so an action can be dispatched twice
 * if both channels carry the event. `message:read` also accepts this user's own reads, while
 * `client-read` ignores them.
 */
export const roomEvents: EventTable = {
  'message:created': ['messageCreated', (message, roomId) => ({ roomId, message })],
  'message:read': ['messageRead', (payload, roomId) => readMark(payload, roomId, payload.user_id)],
  'message:reacted': ['messageReacted', inRoom],
  'message:reactions-counted': ['messageReactionsCounted', inRoom],
  'ask_ai:typing': [
    'aiTypingChanged',
    (payload, roomId) => ({
      roomId,
      userId: payload.user_id,
      name: payload.user_name,
      typing: Boolean(payload.typing),
      stage: payload.stage,
    }),
  ],
  'ask_ai:stream': [
    'aiStreamChanged',
    (payload, roomId) => ({
      roomId,
      clientMessageId: payload.client_message_id,
      userId: payload.user_id,
      name: payload.user_name,
      seq: payload.seq,
      delta: payload.delta,
      done: Boolean(payload.done),
      error: Boolean(payload.error),
      provenance: payload.provenance,
    }),
  ],
  'ask_ai:action_request': ['askAiActionUpserted', inRoom],
  'ask_ai:action_resolved': ['askAiActionUpserted', inRoom],
  'message:updated': ['messageUpdated', inRoom],
  'message:pinned': ['messagePinned', withRoom],
  'message:deleted': ['messageDeleted', inRoom],
  'room:deleted': ['roomDeleted', aboutRoom],
  'member:removed': ['memberRemoved', withRoom],
  'room:restored': ['roomRestored', aboutRoom],
  'room:policy-changed': ['roomPolicyChanged', (_payload, roomId) => ({ roomId })],
  'room:updated': ['roomUpdated', aboutRoom],
  'member:role-changed': ['memberRoleChanged', withRoom],
  'client-delivered': [
    'messageDelivered',
    fromOthers((payload, roomId, userId) => ({
      roomId,
      userId,
      lastDeliveredMessageId: payload.last_delivered_message_id ?? payload.message_id,
    })),
  ],
  'client-read': ['messageRead', fromOthers(readMark)],
  'chat_media:ready': ['chatMediaReady', inRoom],
  'chat_media:failed': ['chatMediaFailed', inRoom],
  'message:acknowledged': ['messageAcknowledged', inRoom],
};

export function bindEvents(channel: PushChannel, events: EventTable, roomId?: string): void {
  // A page can have thousands of room channels, so each channel has only one handler for all its events.
  channel.bind_global((event: string, data: unknown) => {
    // The handler also receives the library's own events, which must be skipped. `Object.hasOwn`
    // keeps an event named `constructor`, for example, from finding an inherited property.
    if (!Object.hasOwn(events, event)) return;
    const [action, argument] = events[event] as EventTable[string];
    // Cleaning converts the whole payload to JSON and back, so it happens only for events in the
    // table. The result is a copy, and other handlers of the event still get the original data.
    const value = argument(withReadableTexts(data), roomId);
    if (value) dispatchRealtime(action, value);
  });
}
