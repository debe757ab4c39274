/*
 * Handles three ways to keep hold of a message. A pin sits on the message itself and is announced
 * to the room, while saves and reminders are personal entries in collections kept for the company,
 * so their handlers filter by the caller. Those entries hold the message object, so they can still
 * be listed after it has left company.messages, and the available field tells clients whether it
 * is still there.
 */
import { z } from 'zod';
import { dateIn } from '../calendar/zonedTime';
import { notifyRoom } from '../chat/events';
import { messagePayload } from '../chat/messagePayload';
import { addReminder, deleteReminders, type Reminder, reminders } from '../chat/reminders';
import { type MessageCall, messageRoute, roomRoute } from '../chat/roomRoute';
import { findSave, saves } from '../chat/saves';
import type { Company } from '../company/Company';
import { namedTime } from '../company/namedTime';
import { isoTime } from '../company/personPayload';
import { id, perPage, text } from '../http/fields';
import { refuse } from '../http/refuse';
import { route } from '../http/route';

/**
 * Pinning again replaces the time and the person. The count is taken after the change, so it
 * includes this message when it was pinned and leaves it out when it was unpinned.
 */
function setPinned({ company, me, room, message }: MessageCall, isPinned: boolean) {
  message.pinned = isPinned ? { at: company.now(), by: me } : null;
  const pinnedCount = room.messages.filter((each) => each.pinned).length;
  // The full payload is built for the caller, so just its pin fields go to the room. The caller
  // gets the whole message in the reply.
  const { pinned, pinned_at, pinned_by } = messagePayload(company, message, me);
  const change = { id: message.id, pinned, pinned_at, pinned_by, pinned_count: pinnedCount };
  notifyRoom(company, room, 'message:pinned', change);
  return { message: messagePayload(company, message, me), pinned_count: pinnedCount };
}

/**
 * The message is rendered for the reminder's owner. A reminder stays pending until deliveredAt is
 * set.
 */
const reminderPayload = (company: Company, reminder: Reminder) => ({
  id: reminder.id,
  remind_at: isoTime(reminder.remindAt),
  room_id: reminder.message.room.id,
  message_id: reminder.message.id,
  state: reminder.deliveredAt === null ? 'pending' : 'completed',
  delivered_at: isoTime(reminder.deliveredAt),
  available: company.messages.has(reminder.message.id),
  message: messagePayload(company, reminder.message, reminder.person),
});

export const savedMessages = [
  messageRoute('POST /pin', {}, (call) => setPinned(call, true)),
  messageRoute('DELETE /pin', {}, (call) => setPinned(call, false)),
  roomRoute('GET /pins', {}, ({ company, me, room }) => {
    // The filter makes a new array, so sorting the pins by latest first does not reorder the
    // room's own messages.
    const pins = room.messages
      .filter((message) => message.pinned)
      .sort((one, other) => (other.pinned?.at ?? 0) - (one.pinned?.at ?? 0));
    return { pins: pins.map((message) => messagePayload(company, message, me)), pinned_count: pins.length };
  }),

  messageRoute('POST /save', {}, ({ company, me, message }) => {
    // Saving twice keeps the first entry with its id and time, so its place in the saved list does
    // not move.
    if (!findSave(company, me, message)) {
      saves(company).add({ id: company.nextId(), person: me, message, savedAt: company.now() });
    }
    return { message_id: message.id, saved: true };
  }),
  messageRoute('DELETE /save', {}, ({ company, me, message }) => {
    const save = findSave(company, me, message);
    // Removing a save that does not exist counts as success here, unlike in the next route, which
    // answers 404.
    if (save) saves(company).delete(save);
    return { message_id: message.id, saved: false };
  }),
  route('DELETE /api/v1/chat/saved/:message', {}, ({ company, me, params }) => {
    // The search goes through the caller's saves by message id, so it does not need the message to
    // be in company.messages.
    const save = [...saves(company)].find((each) => each.person === me && each.message.id === Number(params.message));
    if (!save) return refuse(404, 'saved_not_found', 'This message is no longer saved.');
    saves(company).delete(save);
  }),
  route(
    'GET /api/v1/chat/saved',
    { query: z.strictObject({ before: id.optional(), limit: perPage(30) }) },
    ({ company, me, query }) => {
      // The before value is the id of a save, not of a message. Without it the limit is infinity,
      // which lets the newest saves through.
      const older = [...saves(company)]
        .filter((save) => save.person === me && save.id < (query.before ?? Number.POSITIVE_INFINITY))
        .sort((one, other) => other.id - one.id);
      // The last id on the page is the cursor for the next one. With saves 9, 7 and 4 and a limit
      // of 2, the page holds 9 and 7 and next_before is 7. Asking for saves before 7 gives 4, and
      // next_before is then null.
      const page = older.slice(0, query.limit);
      return {
        saved: page.map(({ id: saveId, message, savedAt }) => ({
          id: saveId,
          message_id: message.id,
          saved_at: isoTime(savedAt),
          available: company.messages.has(message.id),
          room: { id: message.room.id, name: message.room.name, room_type: message.room.kind },
          message: company.messages.has(message.id) ? messagePayload(company, message, me) : null,
        })),
        next_before: older.length > page.length ? (page.at(-1)?.id ?? null) : null,
      };
    },
  ),

  messageRoute(
    'POST /reminder',
    { body: z.strictObject({ preset: text.optional(), at: z.iso.datetime({ offset: true }).optional() }) },
    ({ company, me, message, body }) => {
      // An exact time wins over a preset, and presets are worked out in the caller's time zone.
      const remindAt = body.at ? Date.parse(body.at) : namedTime(body.preset ?? '', company.now(), me.timeZone);
      if (!remindAt || remindAt <= company.now()) return refuse(422, 'time_passed', 'Choose a time in the future.');
      // The old reminder goes only after the new time has passed the check, so a refused request
      // keeps it. A new request thus replaces the reminder instead of adding a second one.
      deleteReminders(company, me, message);
      const reminder = addReminder(company, me, message, remindAt);
      return { reminder: reminderPayload(company, reminder), message: null, confirmation: null };
    },
  ),
  route(
    'GET /api/v1/chat/reminders',
    { query: z.strictObject({ include_delivered: z.literal('today').optional() }) },
    ({ company, me, query }) => {
      // Both moments are turned into dates in the caller's time zone, so the day changes at their
      // midnight and not at the server's.
      const isToday = (at: number) => dateIn(at, me.timeZone) === dateIn(company.now(), me.timeZone);
      // Pending reminders pass in either case. Delivered ones need the query option and a delivery
      // today.
      const isTold = ({ deliveredAt }: Reminder) =>
        deliveredAt === null || (query.include_delivered === 'today' && isToday(deliveredAt));
      const own = [...reminders(company)].filter((reminder) => reminder.person === me && isTold(reminder));
      return { reminders: own.map((reminder) => reminderPayload(company, reminder)), has_more: false };
    },
  ),
  route('DELETE /api/v1/chat/reminders/:reminder', {}, ({ company, me, params }) => {
    const reminder = [...reminders(company)].find((each) => each.person === me && each.id === Number(params.reminder));
    // A delivered reminder can no longer be cancelled and is answered like an unknown one.
    if (!reminder || reminder.deliveredAt !== null)
      return refuse(404, 'reminder_not_found', 'This reminder no longer exists.');
    // The timer holds its own reference to the work, so removing the entry alone would not stop
    // it.
    clearTimeout(reminder.timer);
    reminders(company).delete(reminder);
    return { id: reminder.id, cancelled: true };
  }),
];
