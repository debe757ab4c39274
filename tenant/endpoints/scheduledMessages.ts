/*
 * Holds messages in memory until their time comes and then sends them in their author's name.
 * Creating and editing both go through plan, which stores the entry and starts its timer; the
 * timer runs sendInTime, which checks the right to write again and then calls send or records an
 * error. Sending at once uses the same check and the same send. Sent entries leave the map, while
 * failed ones stay, so the author can plan them again, send them or delete them.
 */
import { z } from 'zod';
import { sendMessage } from '../chat/changeMessages';
import { canWriteInRoom, checkCanWrite, SENDING_FORBIDDEN } from '../chat/checkCanWrite';
import { notifyPerson } from '../chat/events';
import { replyFields } from '../chat/makeMessage';
import { roomRoute } from '../chat/roomRoute';
import { findMessage } from '../chat/rooms';
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import { isoTime } from '../company/personPayload';
import type { Message, Person, Room } from '../company/records';
import { id, nonBlank } from '../http/fields';
import { Reply } from '../http/Reply';
import { refuse } from '../http/refuse';
import { route, type SignedInCall } from '../http/route';

/**
 * While both sent and error are null, the message is waiting. The sendAt value is in milliseconds,
 * and the timer is missing until plan has run.
 */
interface ScheduledMessage {
  id: number;
  room: Room;
  author: Person;
  body: string;
  sendAt: number;
  parent: Message | null;
  sent: Message | null;
  /** The reason why the scheduled message couldn't be sent. Null if there was no error. */
  error: string | null;
  timer?: NodeJS.Timeout;
}

/**
 * Entries are keyed by their own id. Planning one again overwrites it under the same key, so it
 * keeps its place in the listing.
 */
const allScheduled = perCompany(() => new Map<number, ScheduledMessage>());

const sendAtRules = z.iso.datetime({ offset: true }).transform((value) => Date.parse(value));

/**
 * The sent field is tested before error, so a message that failed at its time and was later sent
 * by hand is reported as sent.
 */
const payload = (scheduled: ScheduledMessage) => ({
  id: scheduled.id,
  room_id: scheduled.room.id,
  body: scheduled.body,
  send_at: isoTime(scheduled.sendAt),
  status: scheduled.sent ? 'sent' : scheduled.error ? 'failed' : 'scheduled',
  error: scheduled.error,
  parent_message_id: scheduled.parent?.id ?? null,
  sent_message_id: scheduled.sent?.id ?? null,
});

/**
 * The event goes to the author alone and names just the room, not what changed.
 */
function announce(company: Company, { author, room }: ScheduledMessage): void {
  notifyPerson(company, author, 'scheduled_messages:changed', { room_id: room.id });
}

/**
 * True when the message can be sent. This is checked again at the scheduled time, because the room may have been
 * archived or the author may have lost permission.
 */
const mayGoOut = ({ room, author, parent }: ScheduledMessage) =>
  canWriteInRoom(room, room.members.get(author.id), replyFields(parent).inThread);

/**
 * This runs from a timer, where no request is waiting for a refusal, so a lost right is stored on
 * the entry and announced instead.
 */
function sendInTime(company: Company, scheduled: ScheduledMessage): void {
  if (mayGoOut(scheduled)) {
    send(company, scheduled);
  } else {
    scheduled.error = SENDING_FORBIDDEN;
    announce(company, scheduled);
  }
}

function send(company: Company, scheduled: ScheduledMessage): void {
  // Sending by hand leaves a timer running, which would send the message a second time. After a
  // call from the timer itself this does nothing.
  clearTimeout(scheduled.timer);
  const { room, author, body, parent } = scheduled;
  scheduled.sent = sendMessage(company, room, author, { text: body, ...replyFields(parent) });
  // The entry is removed after sendMessage has returned, so an exception there leaves it in the
  // map.
  allScheduled(company).delete(scheduled.id);
  announce(company, scheduled);
}

/**
 * Stopping the old timer first keeps one timer per message when it is planned again. The wait is
 * the distance from now: a sendAt of 5000 at time 2000 gives 3000, and zero or less is refused.
 */
function plan(company: Company, scheduled: ScheduledMessage): void {
  clearTimeout(scheduled.timer);
  const wait = scheduled.sendAt - company.now();
  if (wait <= 0) refuse(422, 'time_passed', 'Choose a time in the future.');
  // A failed message that is planned again goes back to the scheduled status.
  scheduled.error = null;
  scheduled.timer = setTimeout(() => sendInTime(company, scheduled), Math.min(wait, 2 ** 31 - 1)).unref();
  allScheduled(company).set(scheduled.id, scheduled);
  announce(company, scheduled);
}

function findScheduled({ company, me, params }: SignedInCall): ScheduledMessage {
  const scheduled = allScheduled(company).get(Number(params.scheduled));
  // An unknown id gives undefined, which also differs from the caller, so a missing message and
  // someone else's get the same answer.
  if (scheduled?.author !== me) return refuse(404, 'scheduled_message_not_found', 'This message is no longer planned.');
  return scheduled;
}

export const scheduledMessages = [
  roomRoute('GET /scheduled_messages', {}, ({ company, me, room }) => ({
    scheduled_messages: [...allScheduled(company).values()]
      .filter((scheduled) => scheduled.author === me && scheduled.room === room)
      .map(payload),
    has_more: false,
  })),

  roomRoute(
    'POST /scheduled_messages',
    { body: z.strictObject({ body: nonBlank, send_at: sendAtRules, parent_message_id: id.optional() }) },
    ({ company, me, room, membership, body }) => {
      // The parent is looked up in this room, and whether the reply is in a thread affects the
      // right to write. Checking now tells the author at once instead of at the scheduled time.
      const parent = body.parent_message_id ? findMessage(room, body.parent_message_id) : null;
      checkCanWrite(room, membership, replyFields(parent).inThread);
      const details = { room, author: me, body: body.body, sendAt: body.send_at, parent, sent: null, error: null };
      const scheduled: ScheduledMessage = { id: company.nextId(), ...details };
      // A time that is not in the future is refused inside plan before the entry is stored, so
      // nothing is kept.
      plan(company, scheduled);
      return new Reply(201, { scheduled_message: payload(scheduled) });
    },
  ),

  route(
    'PATCH /api/v1/chat/scheduled_messages/:scheduled',
    { body: z.strictObject({ body: nonBlank.optional(), send_at: sendAtRules.optional() }) },
    (call) => {
      const scheduled = findScheduled(call);
      scheduled.body = call.body.body ?? scheduled.body;
      scheduled.sendAt = call.body.send_at ?? scheduled.sendAt;
      // A change of the text alone comes through here too. It restarts the timer for the same time
      // and clears an earlier error.
      plan(call.company, scheduled);
      return { scheduled_message: payload(scheduled) };
    },
  ),

  route('DELETE /api/v1/chat/scheduled_messages/:scheduled', {}, (call) => {
    const scheduled = findScheduled(call);
    // Without this the timer would still send the deleted message, as it holds the entry itself.
    clearTimeout(scheduled.timer);
    allScheduled(call.company).delete(scheduled.id);
    announce(call.company, scheduled);
  }),

  route('POST /api/v1/chat/scheduled_messages/:scheduled/send_now', {}, (call) => {
    const scheduled = findScheduled(call);
    // A refusal here leaves the entry and its timer as they were, so the planned attempt still
    // takes place.
    if (!mayGoOut(scheduled)) refuse(403, 'forbidden', SENDING_FORBIDDEN);
    send(call.company, scheduled);
    return { scheduled_message: payload(scheduled) };
  }),
];
