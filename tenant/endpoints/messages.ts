/*
 * Reads, sends, edits, confirms and forwards the messages of a room. Endpoints of a room get the
 * room and the caller's membership, and those of a message get the message as well. A new message
 * passes the checks, then a search for an earlier copy, then becomes a draft that is sent at once
 * or handed to the queue. Payloads are built for one reader, which is why `me` goes into each of
 * them.
 */
import { z } from 'zod';
import { answerMention } from '../askAi/inChats/answerMention';
import {
  acknowledge,
  addReaction,
  deleteMessage,
  editMessage,
  removeReaction,
  sendMessage,
} from '../chat/changeMessages';
import { canWriteInRoom, checkCanWrite, SENDING_FORBIDDEN } from '../chat/checkCanWrite';
import { announceUnread, markRoomRead } from '../chat/events';
import { setLinkPreview } from '../chat/linkPreviews';
import { messagePageRules, pageOfMessages } from '../chat/messagePages';
import { isMasked, messagePayload } from '../chat/messagePayload';
import { planEscalation } from '../chat/planEscalation';
import { capabilities } from '../chat/roomPayload';
import { messageRoute, type RoomCall, roomRoute } from '../chat/roomRoute';
import { findMessage, memberRoom, unreadMessages } from '../chat/rooms';
import { delayMessage } from '../chat/sendQueue';
import { storedText } from '../chat/storedText';
import { avatarOf, isoTime } from '../company/personPayload';
import type { Message, Person } from '../company/records';
import { id, nonBlank, text } from '../http/fields';
import { Reply } from '../http/Reply';
import { refuse } from '../http/refuse';

/**
 * The last rule runs after the defaults are filled in, so an empty call has the text '' and no
 * files, and is refused. A text of nothing but spaces counts as no text, while a file alone is
 * enough.
 */
const sendRules = z
  .strictObject({
    body: text.default(''),
    client_uuid: text.min(1).optional(),
    media_ids: z.array(id).default([]),
    parent_message_id: id.optional(),
    ack_type: z.enum(['important', 'read_receipt']).optional(),
    in_thread: z.boolean().default(false),
    also_send_to_channel: z.boolean().default(false),
    escalate_to_user_id: id.optional(),
    escalate_after_minutes: id.optional(),
  })
  .refine(({ body, media_ids }) => body.trim() || media_ids.length, 'A message has a text or a file.');

/** Fails when the user can't send this message in this room. */
function checkSend({ room, membership, body }: RoomCall<unknown, z.output<typeof sendRules>>): void {
  // The right to write is checked first, so somebody without it gets that refusal and not the one
  // about confirmations.
  checkCanWrite(room, membership, body.in_thread);
  if (body.ack_type && room.kind === 'channel') {
    refuse(422, 'ack_not_allowed_in_channel', 'Channels don’t take messages that ask for a confirmation.');
  }
}

/**
 * For somebody who has not confirmed, `at` is undefined and is passed on as null. The
 * acknowledgements endpoint splits its rows by whether this time is present.
 */
const personRow = (company: RoomCall['company'], person: Person, at: number | undefined) => ({
  user_id: person.id,
  name: person.name,
  avatar_url: avatarOf(company, person).url,
  acknowledged_at: isoTime(at ?? null),
});

/**
 * Compares the objects and not their ids, so both sides must be the same Person object of the
 * company.
 */
function checkAuthor(message: Message, person: Person): void {
  if (message.author !== person) refuse(403, 'forbidden', 'Only its author may change a message.');
}

export const messages = [
  roomRoute('GET /messages', { query: messagePageRules }, ({ company, me, room, query }) => {
    const { messages: page, hasMore } = pageOfMessages(room, query);
    // No message id is passed, so this concerns the room as a whole and not just the page that was
    // asked for.
    if (query.mark_read) markRoomRead(company, room, me);
    return {
      messages: page.map((message) => messagePayload(company, message, me)),
      has_more: hasMore,
      oldest_message_id: page[0]?.id ?? null,
    };
  }),

  roomRoute('POST /messages', { body: sendRules }, (call) => {
    const { company, me, room, body } = call;
    checkSend(call);
    // A client that repeats a call with the same client_uuid gets the message that exists, not a
    // second one. Without a client_uuid nothing should match, because the draft stores null and
    // the comparison is then with undefined.
    const sent = room.messages.find((message) => message.author === me && message.clientUuid === body.client_uuid);
    if (sent) return { message: messagePayload(company, sent, me) };
    const draft = {
      text: body.body,
      clientUuid: body.client_uuid ?? null,
      parent: body.parent_message_id ? findMessage(room, body.parent_message_id) : null,
      inThread: body.in_thread,
      threadOnly: body.in_thread && !body.also_send_to_channel,
      ask: body.ack_type ?? null,
      files: body.media_ids.map((fileId) => {
        // One file that is unknown or not ready refuses the whole message. This happens while the
        // draft is built, before anything is sent or queued, so the client learns of it in this
        // reply.
        const file = company.files.get(fileId);
        return file?.state === 'ready' ? file : refuse(422, 'media_not_ready', 'This file has not been uploaded.');
      }),
    };
    // Kept as a function because the queue may run it after the reply. The draft is complete by
    // then, so only the sending is put off. The escalation and the answer to a mention need the
    // stored message and therefore follow sendMessage. An escalation is planned only if both the
    // person and the minutes are given.
    const send = () => {
      const message = sendMessage(company, room, me, draft);
      const { escalate_to_user_id: backup, escalate_after_minutes: minutes } = body;
      if (backup && minutes) planEscalation(company, message, backup, minutes);
      answerMention(company, message);
      return message;
    };
    // When the queue takes the message, there is none to show yet, so the reply carries only the
    // client_uuid by which the client can recognize it later. Otherwise `send` runs while the
    // reply below is built.
    if (delayMessage(company, body.client_uuid, send)) {
      return new Reply(202, { status: 'queued', client_uuid: body.client_uuid, room_id: room.id });
    }
    return new Reply(201, { message: messagePayload(company, send(), me) });
  }),

  messageRoute('GET', {}, ({ company, me, message }) => ({ message: messagePayload(company, message, me) })),

  messageRoute('PUT', { body: z.strictObject({ body: nonBlank }) }, ({ company, me, message, body }) => {
    checkAuthor(message, me);
    editMessage(company, message, body.body);
    return messagePayload(company, message, me);
  }),

  messageRoute('DELETE', {}, ({ company, me, room, membership, message }) => {
    // Those who may delete the messages of others skip the check. Everybody else has to be the
    // author.
    if (!capabilities(room, membership).can_delete_other_message) checkAuthor(message, me);
    deleteMessage(company, message);
  }),

  messageRoute('POST /reactions', { body: z.strictObject({ emoji: nonBlank.max(64) }) }, (call) => {
    addReaction(call.company, call.message, call.me, call.body.emoji);
    return new Reply(201, { emoji: call.body.emoji });
  }),

  messageRoute('DELETE /reactions/:reaction', {}, ({ company, me, message, params }) => {
    removeReaction(company, message, me, params.reaction ?? '');
  }),

  messageRoute('POST /acknowledge', {}, ({ company, me, message }) => {
    if (!message.ask) return refuse(422, 'not_ackable', 'This message asks for no confirmation.');
    // Has to be read before acknowledge runs, because the caller would count as confirmed
    // afterwards. A repeated call changes nothing, returns the time of the first confirmation and
    // sets `noop`. The eligible count leaves out one member for the author, so a room of 5 gives
    // 4.
    const isRepeated = message.acknowledged.has(me.id);
    if (!isRepeated) acknowledge(company, message, me);
    return {
      message_id: message.id,
      acknowledged_at: isoTime(message.acknowledged.get(me.id) ?? null),
      workflow_participants_count: message.acknowledged.size,
      ack_eligible_count: message.room.members.size - 1,
      noop: isRepeated,
      message: messagePayload(company, message, me),
    };
  }),

  messageRoute('GET /acknowledgements', {}, ({ company, room, message }) => {
    // Starts from the present members, so somebody who confirmed and then left the room is in
    // neither list. In a room of 4 where one reader has confirmed, the lists hold 1 and 2 people.
    const people = [...room.members.values()].map((each) => each.person).filter((person) => person !== message.author);
    const rows = people.map((person) => personRow(company, person, message.acknowledged.get(person.id)));
    return {
      message_id: message.id,
      ack_type: message.ask,
      acknowledged: rows.filter((row) => row.acknowledged_at),
      pending: rows.filter((row) => !row.acknowledged_at),
    };
  }),

  roomRoute('GET /important_messages', {}, ({ company, me, room }) => ({
    messages: room.messages
      .filter((message) => message.ask === 'important' && message.author !== me && !message.acknowledged.has(me.id))
      .map((message) => messagePayload(company, message, me)),
  })),

  messageRoute(
    'POST /forward',
    { body: z.strictObject({ room_ids: z.array(id).min(1), note: text.default('') }) },
    ({ company, me, message, body }) => {
      // Looks up all rooms before the first copy is sent, so an error here forwards nothing. A
      // room in which the user can't write doesn't stop the others. It is reported under
      // `refused`.
      const targets = body.room_ids.map((roomId) => memberRoom(company, roomId, me));
      const open = targets.filter(({ room, membership }) => canWriteInRoom(room, membership));
      const forwarded = open.map(({ room }) => {
        // The copy's own text is just the note. The original text is reached through
        // `forwardedFrom`, and the files are the same list as in the original message.
        const copy = { text: body.note, files: message.files, forwardedFrom: { message, note: body.note } };
        return { room_id: room.id, message_id: sendMessage(company, room, me, copy).id };
      });
      const refused = targets.filter((target) => !open.includes(target));
      return {
        forwarded,
        refused: refused.map(({ room }) => ({ room_id: room.id, reason: SENDING_FORBIDDEN })),
        message: null,
      };
    },
  ),

  messageRoute('POST /mark_unread', {}, ({ company, me, room, membership, message }) => {
    // The mark goes just below this message, so for message 57 it becomes 56, whether or not a
    // message 56 exists in this room. It is set before the announcement and the count, so that
    // both work with the new position.
    membership.lastReadId = message.id - 1;
    announceUnread(company, room, me, 'marked_unread');
    return {
      room_id: room.id,
      message_id: message.id,
      last_read_message_id: membership.lastReadId,
      unread_count: unreadMessages(room, membership).length,
    };
  }),

  messageRoute('POST /translate', { body: z.strictObject({ lang: text.optional() }) }, ({ me, message, body }) => ({
    ok: true,
    translated: true,
    message_id: message.id,
    language: body.lang ?? 'en',
    // Instead of translating the text, only adds the language in brackets, because the mock server can't translate.
    body: isMasked(message, me) ? '' : `[${body.lang ?? 'en'}] ${storedText(message.text)}`,
  })),

  messageRoute('DELETE /link_preview', {}, ({ company, me, message }) => {
    checkAuthor(message, me);
    setLinkPreview(company, message, null);
  }),
];
