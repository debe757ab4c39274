import { cutText } from '../../common/cutText';
import { isMasked } from '../chat/messagePayload';
import { displayName } from '../chat/roomPayload';
import { roomsOf } from '../chat/rooms';
import type { Company } from '../company/Company';
import { isoTime } from '../company/personPayload';
import type { Message, Person, Room } from '../company/records';

interface Place {
  room?: Room | null;
  /** The root of the thread that the question is about. */
  threadRoot?: Message | null;
  /** The newest message when the question was asked. */
  until?: number;
}

export interface Answer {
  text: string;
  metadata: ReturnType<typeof sourcesOf>;
  /** Whether the chats speak of the question at all. */
  isFound: boolean;
}

const MOST_PLACES = 3;
const MOST_EXCERPT_CHARS = 240;

/** Words that stand in every question. */
const ASKING = new Set(
  'about does from have that their there they this what when where which will with your'.split(' '),
);

export const wordsOf = (text: string) =>
  [...new Set(text.toLowerCase().match(/[\p{L}\p{N}]{4,}/gu) ?? [])].filter((word) => !ASKING.has(word));

/** The words of a message as somebody would read them out. */
export const plain = ({ text }: Message) =>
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
  text: plain(message),
  ...(message.inThread && message.parent && { thread_root_id: message.parent.id }),
});

/** What the person may read in a place, or anywhere. */
export function readable(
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

/** The messages that share most words with the question, the newer first. In a given place the latest ones do. */
export function findPlaces(messages: readonly Message[], question: string, isPlaceGiven: boolean): Message[] {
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

/** The messages that an answer rests on, as its marks [1], [2] and so on name them. */
export const sourcesOf = (places: readonly Message[], person: Person) => ({
  citations: places.map(citationPayload),
  provenance: {
    kind: 'retrieval',
    citation_count: places.length,
    verified_count: places.length,
    sources: places.map((message, index) => ({
      title: displayName(message.room, person),
      url: `/apps/chat/rooms/${message.room.id}?message=${message.id}`,
      marker: `[${index + 1}]`,
      excerpt: plain(message),
      updated_at: isoTime(message.createdAt),
    })),
  },
});

/** Answers out of what the person may read in the company's chats, and says where it stands. */
export function answerFromChats(company: Company, person: Person, question: string, place: Place = {}): Answer {
  const isPlaceGiven = Boolean(place.room || place.threadRoot);
  const places = findPlaces(readable(company, person, place), question, isPlaceGiven);
  const lines = places.map(
    (message, index) =>
      `- **${message.author.name}** in ${displayName(message.room, person)}: “${plain(message)}” [${index + 1}]`,
  );
  return {
    isFound: places.length > 0,
    text:
      places.length > 0
        ? `This is what your chats say:\n\n${lines.join('\n')}`
        : 'I could not find anything about this in your chats.',
    metadata: sourcesOf(places, person),
  };
}
