/*
 * Sends the requests for what a user does with existing messages: pinning, saving, setting
 * reminders, forwarding, marking as unread and removing link previews. Pinning and unpinning share
 * one path and one response schema and differ only in the HTTP method, and so do saving and
 * unsaving. Responses are checked by `ask`, which logs a mismatch and still returns the data, so
 * callers must expect missing fields.
 */
import {
  forwardResponseSchema,
  markUnreadResponseSchema,
  messagePinResponseSchema,
  messageSaveResponseSchema,
  reminderCancelResponseSchema,
  reminderListSchema,
  reminderSetResponseSchema,
  roomPinsSchema,
  savedListSchema,
} from '../apiSchemas/savedItems';
import { chatV1 } from '../endpoints/chatV1';
import type { Id } from '../endpoints/pathParts';
import { ask, buildQuery, sendWithoutResult, type Token } from './serviceAnswers';

export const pinMessage = (token: Token, room: Id, message: Id) =>
  ask(token, 'POST', chatV1.messagePin(room, message), messagePinResponseSchema);

export const unpinMessage = (token: Token, room: Id, message: Id) =>
  ask(token, 'DELETE', chatV1.messagePin(room, message), messagePinResponseSchema);

export const listPins = (token: Token, room: Id) => ask(token, 'GET', chatV1.roomPins(room), roomPinsSchema);

export const saveMessage = (token: Token, room: Id, message: Id) =>
  ask(token, 'POST', chatV1.messageSave(room, message), messageSaveResponseSchema);

/**
 * Needs the room ID for its path. `removeSavedMessage` manages with the message ID alone.
 */
export const unsaveMessage = (token: Token, room: Id, message: Id) =>
  ask(token, 'DELETE', chatV1.messageSave(room, message), messageSaveResponseSchema);

/** Removes a message from the user's saved messages, even if they can no longer open its room. */
export const removeSavedMessage = (token: Token, message: Id) =>
  sendWithoutResult(token, 'DELETE', chatV1.savedMessage(message));

/**
 * Pages with a `before` cursor instead of page numbers. Without it, the query has no starting
 * point.
 */
export const listSaved = (token: Token, { before, limit }: { before?: Id | null; limit?: number } = {}) =>
  ask(token, 'GET', chatV1.saved + buildQuery({ before, limit }), savedListSchema);

/** `when` is either a time or a name that the server knows, for example "tomorrow". */
export const setMessageReminder = (token: Token, room: Id, message: Id, when: string | { at: Id }) =>
  ask(token, 'POST', chatV1.messageReminder(room, message), reminderSetResponseSchema, {
    body: typeof when === 'string' ? { preset: when } : { at: when.at },
  });

/** Returns future reminders. `withDelivered` adds those that were delivered today. */
export const listReminders = (token: Token, { withDelivered = false } = {}) =>
  ask(
    token,
    'GET',
    chatV1.reminders + buildQuery({ include_delivered: withDelivered ? 'today' : undefined }),
    reminderListSchema,
  );

export async function cancelReminder(token: Token, reminder: Id): Promise<void> {
  // The response is checked only so that a mismatch gets logged. Callers learn of success by the
  // promise resolving, and a failed request still rejects.
  await ask(token, 'DELETE', chatV1.reminder(reminder), reminderCancelResponseSchema);
}

interface Forwarding {
  roomIds: readonly Id[];
  note?: string | null;
}

/**
 * Room IDs may arrive as strings and are sent as numbers, so '7' becomes 7 and each ID must be
 * numeric. A note of only spaces counts as no note.
 */
export const forwardMessage = (token: Token, room: Id, message: Id, { roomIds, note }: Forwarding) =>
  ask(token, 'POST', chatV1.messageForward(room, message), forwardResponseSchema, {
    body: { room_ids: roomIds.map(Number), note: note?.trim() || undefined },
  });

export const markMessageUnread = (token: Token, room: Id, message: Id) =>
  ask(token, 'POST', chatV1.messageMarkUnread(room, message), markUnreadResponseSchema);

export const removeLinkPreview = (token: Token, room: Id, message: Id) =>
  sendWithoutResult(token, 'DELETE', chatV1.messageLinkPreview(room, message));
