/*
 * Condenses chat messages into a short text without a language model. Messages are split into
 * sentences, the latest unanswered questions are set aside, and pickPoints ranks the rest by
 * shared words, promises and replies. The sentences are quoted as they were written, and places
 * lists the messages they came from.
 */
import type { Message } from '../../company/records';
import { plainExcerpt } from '../answerFromChats';

const MOST_POINTS = 5;
const MOST_QUESTIONS = 3;
const LEAST_WORD_CHARS = 4;

interface Said {
  message: Message;
  sentence: string;
}

interface ChatSummary {
  text: string;
  /** The messages that the summary uses. */
  places: Message[];
}

/**
 * Splits at bullets, and after a full stop, exclamation or question mark if a capital letter or a
 * digit follows. A single digit with a full stop, as in “1. Call the printer”, stays with its
 * text. Pieces of one or two words, such as “Sounds good.”, are dropped.
 */
const sentencesOf = (text: string): string[] =>
  text
    .split(/(?<=[.!?])(?<!\b\d\.)\s+(?=\p{Lu}|\p{N})|\s*•\s*/u)
    .map((sentence) => sentence.trim())
    .filter((sentence) => sentence.split(' ').length > 2);

const wordsOf = (text: string) =>
  (text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? []).filter((word) => word.length >= LEAST_WORD_CHARS);

const PROMISE =
  /\b(?:i['’]ll|i will|we['’]ll|we will|let['’]s|i can take|on it|decided|agreed|deadline|by (?:mon|tues|wednes|thurs|fri)day|by (?:noon|tomorrow|tonight))\b/i;

/**
 * Picks the most important sentences: those with frequent words, those from messages with many replies, and those that
 * announce something, such as "I will …" or "we decided".
 */
function pickPoints(all: readonly Said[]): Said[] {
  const uses = new Map<string, number>();
  // The set makes a word count once for each sentence, however often the sentence repeats it.
  for (const { sentence } of all)
    for (const word of new Set(wordsOf(sentence))) uses.set(word, (uses.get(word) ?? 0) + 1);
  const worthOf = ({ sentence, message }: Said) => {
    const words = [...new Set(wordsOf(sentence))];
    // Subtracting 1 takes away the sentence's own use, so a word found nowhere else adds nothing.
    const common = words.reduce((sum, word) => sum + (uses.get(word) ?? 0) - 1, 0);
    // The root keeps long sentences from winning by length alone, and the added 1 avoids a
    // division by zero. With 8 different words, a common value of 6, a promise and one reply, the
    // result is 6 / 3 + 3 + 1 = 6.
    return common / Math.sqrt(words.length + 1) + (PROMISE.test(sentence) ? 3 : 0) + message.replies.length;
  };
  // Sorts a copy, because the order of the original is needed below.
  const chosen = [...all].sort((one, other) => worthOf(other) - worthOf(one)).slice(0, MOST_POINTS);
  // Brings the chosen sentences back into the order of the chat.
  return all.filter((said) => chosen.includes(said));
}

const isQuestion = ({ sentence }: Said) => sentence.endsWith('?');

/** True when nobody else has written after the question, neither in the room nor in the question's thread. */
const isOpen = (messages: readonly Message[], { message }: Said) =>
  ![...message.replies, ...messages.slice(messages.indexOf(message) + 1)].some(
    ({ author }) => author !== message.author,
  );

/**
 * Five people give “Ana, Ben, Eva and 2 more”. People with the same first name are counted once.
 */
function namesOf(messages: readonly Message[]): string {
  const names = [...new Set(messages.map(({ author }) => author.name.split(' ')[0] ?? ''))];
  const shown = names.slice(0, 3);
  const others = names.length - shown.length;
  if (others > 0) return `${shown.join(', ')} and ${others} more`;
  return shown.length > 1 ? `${shown.slice(0, -1).join(', ')} and ${shown.at(-1)}` : (shown[0] ?? '');
}

export function summarizeChat(messages: readonly Message[], heading: string): ChatSummary {
  const line = ({ message, sentence }: Said) => `- **${message.author.name}**: ${sentence}`;
  const all = messages.flatMap((message) =>
    sentencesOf(plainExcerpt(message)).map((sentence) => ({ message, sentence })),
  );
  // Keeps the last three open questions. Earlier ones aren't lost: they compete with the other
  // sentences for a place among the points.
  const open = all.filter((said) => isQuestion(said) && isOpen(messages, said)).slice(-MOST_QUESTIONS);
  const points = pickPoints(all.filter((said) => !open.includes(said)));
  const count = messages.length === 1 ? '1 message' : `${messages.length} messages`;
  const text = [
    `**${heading}** — ${count} from ${namesOf(messages)}.`,
    points.map(line).join('\n'),
    open.length > 0 && `**Still waiting for an answer**\n\n${open.map(line).join('\n')}`,
  ];
  // A message that supplied several sentences is listed once.
  const places = [...new Set([...points, ...open].map(({ message }) => message))];
  return { text: text.filter(Boolean).join('\n\n'), places };
}
