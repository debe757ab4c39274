/*
 * Describes the responses to pinning, saving, forwarding and marking messages as unread, and to
 * setting, listing and cancelling reminders. The objects are loose, so undeclared keys reach the
 * caller. The lists of saved messages, reminders and forwards are plain arrays, so one entry
 * without its required ID refuses the whole response.
 */
import { z } from 'zod';
import {
  anything,
  flag,
  nullishNumberOrText,
  nullishText,
  numberOrText,
  optionalFlag,
  optionalNumber,
  optionalNumberOrText,
} from './schemaParts';

/* The messages in these responses aren't checked here, because `toMessage` accepts any value. */

export const roomPinsSchema = z.looseObject({
  pins: z.array(z.unknown()),
  pinned_count: optionalNumber,
});

export const messagePinResponseSchema = z.looseObject({
  message: anything,
  pinned_count: optionalNumber,
});

/**
 * `saved` is required, because without it the response wouldn't tell which state the message is in
 * now.
 */
export const messageSaveResponseSchema = z.looseObject({
  message_id: optionalNumberOrText,
  saved: flag,
});

export const savedListSchema = z.looseObject({
  saved: z.array(
    z.looseObject({
      id: numberOrText,
      saved_at: nullishNumberOrText,
      message_id: nullishNumberOrText,
      /** False when the user can no longer open the message. */
      available: optionalFlag,
      room: z.looseObject({ id: numberOrText, name: nullishText, room_type: nullishText }).nullish(),
      message: anything,
    }),
  ),
  next_before: nullishNumberOrText,
});

export const reminderSchema = z.looseObject({
  id: numberOrText,
  remind_at: nullishNumberOrText,
  state: nullishText,
  room_id: nullishNumberOrText,
  message_id: nullishNumberOrText,
  available: optionalFlag,
  message: anything,
});

/**
 * This `message` is text, unlike the `message` inside `reminder`, which may be any value.
 */
export const reminderSetResponseSchema = z.looseObject({
  reminder: reminderSchema,
  message: nullishText,
  confirmation: nullishText,
});

export const reminderListSchema = z.looseObject({
  reminders: z.array(reminderSchema),
  has_more: optionalFlag,
});

export const reminderCancelResponseSchema = z.looseObject({
  id: optionalNumberOrText,
  cancelled: optionalFlag,
});

/**
 * Both lists may be present at once: a message can reach some rooms and be refused for others.
 * Either may also be missing.
 */
export const forwardResponseSchema = z.looseObject({
  forwarded: z.array(z.looseObject({ room_id: numberOrText, message_id: nullishNumberOrText })).optional(),
  refused: z.array(z.looseObject({ room_id: numberOrText, reason: nullishText })).optional(),
  message: nullishText,
});

export const markUnreadResponseSchema = z.looseObject({
  room_id: optionalNumberOrText,
  message_id: optionalNumberOrText,
  last_read_message_id: nullishNumberOrText,
  unread_count: optionalNumber,
});
