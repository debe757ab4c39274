import { cutText } from '../../common/cutText';
import { isMasked } from '../chat/messagePayload';
import { displayName } from '../chat/roomPayload';
import { roomsOf } from '../chat/rooms';
import type { Company } from '../company/Company';
import type { Message, Person, Room } from '../company/records';

interface Place {
  room?: Room | null;
  /** The first message of the thread that the question is about. */
  threadRoot?: Message | null;
  /** Time in milliseconds. Later messages are ignored. */
  until?: number;
}

export interface Answer {
  text: string;
  metadata: ReturnType<typeof sourcesOf>;
  /**
   * Name of the room with the best match. Null when nothing was found. Empty for a group that has no name and no other
   * members.
   */
  foundIn: string | null;
}

const MOST_PLACES = 3;
const MOST_EXCERPT_CHARS = 240;

/** Common words, ignored when messages are searched for the words of a question. */
const ASKING = new Set(
  'about does from have that their there they this what when where which will with your'.split(' '),
);

export const wordsOf = (text: string) =>
  [...new Set(text.toLowerCase().match(/[\p{L}\p{N}]{4,}/gu) ?? [])].filter((word) => !ASKING.has(word));

/** Returns the text of a message without markup, shortened for a quote. */
export const plainExcerpt = ({ text }: Message) =>
  cutText(
    text
      .replace(/@?(#?)\[([^\]]*)\]\([^)]*\)/g, '$1$2')
      .replace(/\s+/g, ' ')
      .trim(),
    MOST_EXCERPT_CHARS,
  );

export const citationPayload = (message: Message) => ({
  room_id: message.room.id,
  message_id: message.id,
  text: plainExcerpt(message),
  ...(message.inThread && message.parent && { thread_root_id: message.parent.id }),
});

/** Returns the messages that the user can read: in one thread, in one room or in all chats. */
export function readableMessages(
  company: Company,
  person: Person,
  { room, threadRoot, until = company.now() }: Place,
): Message[] {
  const messages = threadRoot
    ? [threadRoot, ...threadRoot.replies]
    : (room ? [room] : roomsOf(company, person)).flatMap((each) => each.messages);
  return messages.filter(
    (message) => !message.system && message.text.trim() && message.createdAt <= until && !isMasked(message, person),
  );
}

/**
 * Returns the messages that share the most words with the question, the best match first. If there are none and the
 * question is about a room or thread, returns its latest messages.
 */
export function findRelevantMessages(messages: readonly Message[], question: string, isPlaceGiven: boolean): Message[] {
  const asked = wordsOf(question);
  const worth = new Map<Message, number>();
  for (const message of messages) {
    const text = message.text.toLowerCase();
    const shared = asked.filter((word) => text.includes(word)).length;
    if (shared > 0) worth.set(message, shared);
  }
  const found = [...worth].sort(([one, first], [other, second]) => second - first || other.id - one.id);
  if (found.length > 0) return found.slice(0, MOST_PLACES).map(([message]) => message);
  return isPlaceGiven ? messages.slice(-MOST_PLACES) : [];
}

/** Returns the messages that an answer uses. The client shows them below the answer. */
export const sourcesOf = (places: readonly Message[]) => ({
  citations: places.map(citationPayload),
  provenance: { kind: 'retrieval', citation_count: places.length, verified_count: places.length },
});

export function answerFromChats(company: Company, person: Person, question: string, place: Place = {}): Answer {
  const isPlaceGiven = Boolean(place.room || place.threadRoot);
  const places = findRelevantMessages(readableMessages(company, person, place), question, isPlaceGiven);
  const [best] = places;
  const lines = places.map(
    (message) => `- **${message.author.name}** in ${displayName(message.room, person)}: “${plainExcerpt(message)}”`,
  );
  return {
    foundIn: best ? displayName(best.room, person) : null,
    text:
      places.length > 0
        ? `This is what your chats say:\n\n${lines.join('\n')}`
        : 'I could not find anything about this in your chats.',
    metadata: sourcesOf(places),
  };
}
