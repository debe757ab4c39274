/*
 * Turns a stored message into the object that clients receive. messagePayload joins the message's
 * own fields with what the helpers return for the quoted parent, the forwarded source, files,
 * thread and reactions. The viewer is passed down to those parts that differ between users, and
 * null stands for a payload that goes to a whole room.
 */
import type { Company } from '../company/Company';
import { avatarOf, isoTime } from '../company/personPayload';
import type { Message, Person } from '../company/records';
import { escalationPayload } from './escalations';
import { filePayload } from './filePayload';
import { findSave } from './saves';
import { storedText } from './storedText';
import { threadPayload } from './threads';

/**
 * The stored user ids are passed on without a copy, so code that changes `user_ids` would change
 * the message itself.
 */
export const reactionsPayload = (message: Message) =>
  [...message.reactions].map(([emoji, userIds]) => ({ emoji, user_ids: userIds }));

/**
 * True when the message's text is hidden until the `viewer` confirms the message. If `viewer` is null, true for every
 * message with a read receipt.
 */
export function isMasked(message: Message, viewer: Person | null): boolean {
  // A message with another kind of `ask`, such as 'important', stays readable before it is
  // confirmed.
  if (message.ask !== 'read_receipt') return false;
  // For example, a message by user 4 that user 7 has confirmed is masked for user 9, but not for 4
  // or 7.
  return !viewer || (message.author !== viewer && !message.acknowledged.has(viewer.id));
}

/**
 * Masking depends on the quoted message, not on the reply, so a readable reply can contain a quote
 * with an empty body. The quote leaves out its own parent, which keeps long chains of replies from
 * nesting.
 */
function quotePayload(company: Company, message: Message, viewer: Person | null) {
  // A quote shows the first file at most. Without files, `attachment` is null.
  const [file] = message.files;
  return {
    id: message.id,
    user_id: message.author.id,
    user_name: message.author.name,
    body: isMasked(message, viewer) ? '' : storedText(message.text),
    created_at: isoTime(message.createdAt),
    ack_type: message.ask,
    attachment: file ? filePayload(company, file) : null,
  };
}

function forwardPayload(message: Message) {
  // The label, kind and permalink below describe the room of the source message, not the room into
  // which it was forwarded.
  if (!message.forwardedFrom) return null;
  const { message: source, note } = message.forwardedFrom;
  const { room } = source;
  // Used just for rooms of the kind 'channel'. Other rooms keep their kind, such as 'direct'.
  const channelKind = room.isPublic ? 'public_channel' : 'private_channel';
  return {
    message_id: source.id,
    room_id: room.id,
    author: { id: source.author.id, name: source.author.name },
    room_label: room.name ?? '',
    room_kind: room.kind === 'channel' ? channelKind : room.kind,
    note: storedText(note ?? ''),
    quoted_text: storedText(source.text),
    attachment_count: source.files.length,
    permalink: `/apps/chat/rooms/${room.id}?message=${source.id}`,
  };
}

/** Fields that differ for each user. They are left out of push events for the whole room. */
function personalFields(company: Company, message: Message, viewer: Person | null) {
  // Spreading an empty object adds no keys, so an event for the whole room lacks `is_acked` and
  // `saved` instead of stating false for everyone.
  if (!viewer) return {};
  // The escalation is added for the author of an important message. Otherwise the condition is
  // false, and spreading false adds nothing.
  return {
    is_acked: message.acknowledged.has(viewer.id),
    saved: findSave(company, viewer, message) !== undefined,
    ...(message.author === viewer &&
      message.ask === 'important' && { escalation: escalationPayload(company, message) }),
  };
}

/**
 * The extras are spread last, so a key that they return replaces a field of the same name.
 * `ack_eligible_count` leaves out the author: in a room with 5 members it is 4, or 0 if the
 * message asks for no confirmation.
 */
export function messagePayload(company: Company, message: Message, viewer: Person | null) {
  const { author, room, parent } = message;
  const avatar = avatarOf(company, author);
  // Text, files and link preview share this one result, so they are hidden together. `body_masked`
  // lets a client tell a hidden text from an empty one.
  const masked = isMasked(message, viewer);
  return {
    id: message.id,
    room_id: room.id,
    user_id: author.id,
    user_name: author.name,
    user_avatar_url: avatar.url,
    user_avatar_updated_at: avatar.updatedAt,
    body: masked ? '' : storedText(message.text),
    body_masked: masked,
    created_at: isoTime(message.createdAt),
    edited_at: isoTime(message.editedAt),
    is_edited: message.editedAt !== null,
    is_delivered: true,
    client_uuid: message.clientUuid,
    ack_type: message.ask,
    workflow_participants_count: message.acknowledged.size,
    ack_eligible_count: message.ask ? room.members.size - 1 : 0,
    ...personalFields(company, message, viewer),
    is_system: message.system !== null,
    system_kind: message.system?.kind ?? null,
    system_params: message.system?.params ?? null,
    parent_message_id: parent?.id ?? null,
    parent: parent && !message.threadOnly ? quotePayload(company, parent, viewer) : null,
    in_thread: message.inThread,
    thread_only: message.threadOnly,
    thread: message.inThread ? null : threadPayload(company, message, viewer),
    reactions: reactionsPayload(message),
    attachments: masked ? [] : message.files.map((file) => filePayload(company, file)),
    pinned: message.pinned !== null,
    pinned_at: isoTime(message.pinned?.at ?? null),
    pinned_by: message.pinned ? { id: message.pinned.by.id, name: message.pinned.by.name } : null,
    forwarded_from: forwardPayload(message),
    link_preview: masked ? null : message.linkPreview,
    ...message.extras?.(viewer),
  };
}
