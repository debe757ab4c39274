/*
 * Changes the shared message and room objects first and then pushes events computed from the new
 * state, so the order within each function matters. Edits and deletions that can affect the chat
 * list also trigger a recount for the room's members. Reactions and confirmations are pushed to
 * the room's channel only.
 */
import type { Company } from '../company/Company';
import { isoTime } from '../company/personPayload';
import type { Message, Person, Room } from '../company/records';
import { escalationsOf } from './escalations';
import { announceMessage, announceRecount, notifyRoom, parentThreadFields } from './events';
import { previewLater } from './linkPreviews';
import { type MessageDraft, makeMessage } from './makeMessage';
import { reactionsPayload } from './messagePayload';
import { lastShown } from './rooms';
import { storedText } from './storedText';

/** The functions in this file change messages and notify the room's members. */

export function sendMessage(company: Company, room: Room, author: Person, draft: MessageDraft): Message {
  const message = makeMessage(company, room, author, draft);
  const membership = room.members.get(author.id);
  // Moves the author's read position before announceMessage counts unread messages, so that their
  // own message isn't counted for them. A thread-only message leaves the position alone, because
  // moving it would also mark earlier room messages as read.
  if (membership && !message.threadOnly) membership.lastReadId = message.id;
  announceMessage(company, message);
  previewLater(company, message);
  return message;
}

export function editMessage(company: Company, message: Message, text: string): void {
  message.text = text;
  message.editedAt = company.now();
  notifyRoom(company, message.room, 'message:updated', {
    id: message.id,
    body: storedText(text),
    edited_at: isoTime(message.editedAt),
  });
  // The chat list previews only the last shown message, so editing an older one needs no recount.
  if (message === lastShown(message.room)) announceRecount(company, message.room);
}

export function deleteMessage(company: Company, message: Message): void {
  const { room, parent } = message;
  // Thread replies are stored in room.messages too, so they leave the room together with their
  // parent.
  room.messages = room.messages.filter((each) => each !== message && !message.replies.includes(each));
  // Done before parentThreadFields describes the parent's thread for the event below.
  if (parent) parent.replies = parent.replies.filter((each) => each !== message);
  company.messages.delete(message.id);
  notifyRoom(company, room, 'message:deleted', {
    id: message.id,
    ...(message.inThread && parent
      ? { in_thread: true, parent_message_id: parent.id, ...parentThreadFields(company, parent) }
      : {}),
  });
  if (!message.threadOnly) announceRecount(company, room);
}

function tellReactions(company: Company, message: Message): void {
  notifyRoom(company, message.room, 'message:reacted', {
    message_id: message.id,
    reactions: reactionsPayload(message),
  });
}

export function addReaction(company: Company, message: Message, person: Person, emoji: string): void {
  const people = message.reactions.get(emoji) ?? [];
  // Reacting twice with the same emoji adds nothing, but the room is still notified.
  if (!people.includes(person.id)) message.reactions.set(emoji, [...people, person.id]);
  tellReactions(company, message);
}

export function removeReaction(company: Company, message: Message, person: Person, emoji: string): void {
  const people = (message.reactions.get(emoji) ?? []).filter((id) => id !== person.id);
  // The emoji's entry goes with its last person, so no empty list remains.
  if (people.length) message.reactions.set(emoji, people);
  else message.reactions.delete(emoji);
  tellReactions(company, message);
}

export function acknowledge(company: Company, message: Message, person: Person): void {
  // Confirming again replaces the time without raising the count. One member, the author, is left
  // out of the eligible count: in a room of 5 with 2 confirmations, the event reports 2 of 4.
  message.acknowledged.set(person.id, company.now());
  notifyRoom(company, message.room, 'message:acknowledged', {
    message_id: message.id,
    user_id: person.id,
    acknowledged_at: isoTime(company.now()),
    workflow_participants_count: message.acknowledged.size,
    ack_eligible_count: message.room.members.size - 1,
  });
  // The escalation's pending count and can_cancel depend on the confirmations, so clients are told
  // that it changed.
  if (escalationsOf(company).has(message)) {
    notifyRoom(company, message.room, 'message:updated', { id: message.id, update_kind: 'escalation' });
  }
}
