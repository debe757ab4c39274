/*
 * Fills a person's history with up to four finished conversations, each a question about a room
 * and its answer from the chats.
 */
import { DAY_MS } from '../../common/durations';
import { roomsOf } from '../chat/rooms';
import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { answerFromChats } from './answerFromChats';
import { addTurn, type Conversation, makeConversation } from './conversation';

const SEEDED = 4;

/** Creates old conversations with the assistant about the rooms with the latest messages. */
export function seedConversations(company: Company, person: Person): Conversation[] {
  // Leaves out rooms without a name, which the question needs, and those with fewer than three
  // messages.
  const rooms = roomsOf(company, person).filter(({ name, messages }) => name && messages.length > 2);
  return rooms.slice(0, SEEDED).map((room, index) => {
    // One day apart, beginning with yesterday. The answer gets the same time as its limit.
    const at = company.now() - (index + 1) * DAY_MS;
    // Only the third conversation is pinned.
    const conversation = { ...makeConversation(company), pinned: index === 2 };
    const { text, metadata } = answerFromChats(company, person, '', { room, until: at });
    addTurn(company, conversation, { role: 'user', text: `What is new in ${room.name}?`, at });
    addTurn(company, conversation, { role: 'assistant', text, metadata, at: at + 4000 });
    return conversation;
  });
}
