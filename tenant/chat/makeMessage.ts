import type { Company } from '../company/Company';
import type { Message, Person, Room } from '../company/records';

export type MessageDraft = Pick<Message, 'text'> & Partial<Omit<Message, 'id' | 'room' | 'author' | 'text'>>;

/**
 * Returns the fields that connect a reply to its `parent`. In channels, the reply goes to the parent's thread. In other
 * rooms, it quotes the parent.
 */
export function replyFields(parent: Message | null, { alsoInRoom = false } = {}) {
  const inThread = parent?.room.kind === 'channel';
  return { parent, inThread, threadOnly: inThread && !alsoInRoom };
}

/** Adds a message to its room without notifying anyone. */
export function makeMessage(company: Company, room: Room, author: Person, draft: MessageDraft): Message {
  const message: Message = {
    id: company.nextId(),
    room,
    author,
    createdAt: company.now(),
    editedAt: null,
    clientUuid: null,
    parent: null,
    inThread: false,
    replies: [],
    threadOnly: false,
    ask: null,
    acknowledged: new Map(),
    reactions: new Map(),
    files: [],
    pinned: null,
    followers: new Set([author.id]),
    threadReads: new Map(),
    system: null,
    forwardedFrom: null,
    linkPreview: null,
    extras: null,
    ...draft,
  };
  room.messages.push(message);
  company.messages.set(message.id, message);
  if (message.inThread && message.parent) {
    message.parent.replies.push(message);
    message.parent.followers.add(author.id);
    message.parent.threadReads.set(author.id, message.id);
  }
  return message;
}
