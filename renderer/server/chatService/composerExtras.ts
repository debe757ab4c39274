/*
 * Sends the requests for polls, scheduled messages, voice notes, drafts, mention audiences and
 * escalations. Each function turns its camel-case options into the field names of the server,
 * takes the address from chatV1 and passes both to ask, which also gets the schema for the answer.
 * The two deletions without a result use sendWithoutResult instead. Nothing is kept between calls,
 * so callers hold the ids of polls and scheduled messages themselves.
 */
import {
  draftResponseSchema,
  escalationResponseSchema,
  mentionAudienceSchema,
  messageResponseSchema,
  pollCreateResponseSchema,
  pollResponseSchema,
  scheduledMessageListSchema,
  scheduledMessageResponseSchema,
  voiceNoteResponseSchema,
} from '../apiSchemas/roomTools';
import { chatV1 } from '../endpoints/chatV1';
import type { Id } from '../endpoints/pathParts';
import { ask, sendWithoutResult, type Token } from './serviceAnswers';

export interface NewPoll {
  question: string;
  options: readonly string[];
  allowMultiple?: boolean;
}

/**
 * Only the boolean true allows several answers; a string such as 'true' is sent as false.
 */
export const createPoll = (token: Token, room: Id, { question, options, allowMultiple }: NewPoll) =>
  ask(token, 'POST', chatV1.polls(room), pollCreateResponseSchema, {
    body: { question, options, allow_multiple: allowMultiple === true },
  });

export const votePoll = (token: Token, room: Id, poll: Id, optionIndexes: readonly number[]) =>
  ask(token, 'POST', chatV1.pollVote(room, poll), pollResponseSchema, { body: { option_indexes: optionIndexes } });

export const closePoll = (token: Token, room: Id, poll: Id) =>
  ask(token, 'POST', chatV1.pollClose(room, poll), pollResponseSchema);

export const listScheduledMessages = (token: Token, room: Id) =>
  ask(token, 'GET', chatV1.scheduledMessages(room), scheduledMessageListSchema);

interface NewScheduledMessage {
  body: string;
  /** Time in the ISO 8601 format. */
  sendAt: string;
  /**
   * Sent as a number, so '42' becomes 42. An empty string, null or 0 means that the message is
   * outside a thread, and the field is left out.
   */
  parentMessageId?: Id | null;
}

export const createScheduledMessage = (
  token: Token,
  room: Id,
  { body, sendAt, parentMessageId }: NewScheduledMessage,
) =>
  ask(token, 'POST', chatV1.scheduledMessages(room), scheduledMessageResponseSchema, {
    body: { body, send_at: sendAt, parent_message_id: parentMessageId ? Number(parentMessageId) : undefined },
  });

/**
 * A field that is not given stays undefined and so drops out of the JSON body: passing only sendAt
 * sends only send_at.
 */
export const updateScheduledMessage = (
  token: Token,
  scheduled: Id,
  { body, sendAt }: Partial<Pick<NewScheduledMessage, 'body' | 'sendAt'>>,
) =>
  ask(token, 'PATCH', chatV1.scheduledMessage(scheduled), scheduledMessageResponseSchema, {
    body: { body, send_at: sendAt },
  });

export const cancelScheduledMessage = (token: Token, scheduled: Id) =>
  sendWithoutResult(token, 'DELETE', chatV1.scheduledMessage(scheduled));

export const sendScheduledMessageNow = (token: Token, scheduled: Id) =>
  ask(token, 'POST', chatV1.scheduledMessageSendNow(scheduled), scheduledMessageResponseSchema);

export interface VoiceNote {
  audio: Blob;
  durationMs?: number;
  fileName?: string;
  parentMessageId?: Id | null;
  alsoSendToChannel?: boolean;
}

/**
 * Sends a form instead of JSON, so numbers and flags travel as strings: a duration of 1234.6 is
 * rounded and sent as '1235'.
 */
export function sendVoiceNote(token: Token, room: Id, note: VoiceNote) {
  const { audio, durationMs = 0, fileName = 'clip.webm', parentMessageId, alsoSendToChannel } = note;
  const form = new FormData();
  // The third argument replaces the name that a File already has, so a file 'a.png' without
  // fileName is sent as 'clip.webm'.
  form.append('audio', audio, fileName);
  // An unknown or infinite duration is left out.
  if (Number.isFinite(durationMs) && durationMs > 0) form.append('duration_ms', String(Math.round(durationMs)));
  // Sending to the channel as well only has a meaning for a reply in a thread, so without a parent
  // message the flag is dropped even when it is true.
  if (parentMessageId) {
    form.append('parent_message_id', String(parentMessageId));
    if (alsoSendToChannel === true) form.append('also_send_to_channel', 'true');
  }
  return ask(token, 'POST', chatV1.voiceNotes(room), voiceNoteResponseSchema, { body: form });
}

/** Rejects with the status 404 and no error code when the server is too old for drafts. */
export const getRoomDraft = (token: Token, room: Id) =>
  ask(token, 'GET', chatV1.roomDraft(room), draftResponseSchema, { quiet404: true, preserveHttpStatus: true });

/**
 * Without mentions an empty list is sent, not left out.
 */
export const saveRoomDraft = (
  token: Token,
  room: Id,
  { body, mentionUserIds = [] }: { body: string; mentionUserIds?: readonly Id[] },
) =>
  ask(token, 'PUT', chatV1.roomDraft(room), draftResponseSchema, { body: { body, mention_user_ids: mentionUserIds } });

export const deleteRoomDraft = (token: Token, room: Id) => sendWithoutResult(token, 'DELETE', chatV1.roomDraft(room));

/** Returns how many people a text with a mention such as @all would notify. */
export const getMentionAudience = (token: Token, room: Id, text: string) =>
  ask(token, 'POST', chatV1.mentionAudience(room), mentionAudienceSchema, { body: { body: text } });

/**
 * The user id is converted to a number, so '2' is sent as 2, while the minutes go out unchanged.
 */
export const setMessageEscalation = (
  token: Token,
  room: Id,
  message: Id,
  { userId, minutes }: { userId: Id; minutes: number },
) =>
  ask(token, 'PUT', chatV1.messageEscalation(room, message), escalationResponseSchema, {
    body: { escalate_to_user_id: Number(userId), escalate_after_minutes: minutes },
  });

/**
 * Unlike the other deletions here, this one expects an answer, in the same form as setting the
 * escalation.
 */
export const clearMessageEscalation = (token: Token, room: Id, message: Id) =>
  ask(token, 'DELETE', chatV1.messageEscalation(room, message), escalationResponseSchema);

export const getMessage = (token: Token, room: Id, message: Id) =>
  ask(token, 'GET', chatV1.message(room, message), messageResponseSchema, { quiet404: true });
