/*
 * Suggests three replies to a message by matching its plain text against a list of patterns. The
 * first rule that matches supplies the replies, with the captured words turned around to the
 * reader's point of view. If no rule matches, general replies are used.
 */
import type { Message } from '../../company/records';
import { plainExcerpt } from '../answerFromChats';

/**
 * Keys are in lower case because turnAround looks words up that way. It replaces in a single pass,
 * so a “me” that became “you” isn't turned back.
 */
const swapped: Readonly<Record<string, string>> = {
  i: 'you',
  me: 'you',
  my: 'your',
  mine: 'yours',
  you: 'me',
  your: 'my',
  yours: 'mine',
  us: 'you',
  our: 'your',
  myself: 'yourself',
};

/** Swaps "I" and "you" to reply to a request: "send me your notes" becomes "send you my notes". */
const turnAround = (words: string) =>
  words.replace(/\b(?:i|me|my|mine|you|your|yours|us|our|myself)\b/gi, (word) => swapped[word.toLowerCase()] ?? word);

interface Rule {
  /**
   * The first group, if there is one, becomes the rest argument of replies. Without the g flag,
   * exec keeps no position between calls, so the shared patterns can be reused.
   */
  pattern: RegExp;
  replies: (rest: string, name: string) => string[];
}

/**
 * The order matters, from specific to general. “Can you tell me when it starts?” also fits the
 * rules for “when” and for a bare question mark, but has to be answered as a request.
 */
const rules: Rule[] = [
  {
    pattern: /\b(?:can|could|would|will) (?:you|someone|anyone|somebody|anybody)(?: please)? ([^.?!]+)\?/i,
    replies: (rest) => [
      `Sure, I’ll ${rest}.`,
      `I can ${rest}, but not before tomorrow. Is that soon enough?`,
      'Sorry, I can’t get to this today. Could somebody else take it?',
    ],
  },
  {
    pattern: /\bplease ([^.?!]+)[.!]?/i,
    replies: (rest) => [
      `Will do: I’ll ${rest}.`,
      'On it. I’ll let you know when it’s done.',
      'By when do you need it?',
    ],
  },
  {
    pattern: /\b(?:when|what time|how long)\b([^.?!]*)\?/i,
    replies: () => [
      'Let me check, and I’ll get back to you today.',
      'Tomorrow morning works for me.',
      'I don’t have a date yet. By when do you need to know?',
    ],
  },
  {
    pattern: /\b(?:who|where|what|which|how|why)\b([^.?!]*)\?/i,
    replies: (_rest, name) => [
      `Good question, ${name}. Let me find out and get back to you.`,
      'I’m not sure. Does anybody else know?',
      'Could you tell me a bit more about what you need?',
    ],
  },
  {
    pattern: /\?/,
    replies: () => [
      'Yes, that works for me.',
      'Let me check and get back to you.',
      'No, not as it stands. Can we talk?',
    ],
  },
  {
    pattern: /\b(?:thanks|thank you|thx)\b/i,
    replies: (_rest, name) => [
      `You’re welcome, ${name}!`,
      'Happy to help.',
      'Any time. Let me know if anything is missing.',
    ],
  },
];

const otherwise = (name: string) => [
  `Thanks for the update, ${name}.`,
  'Sounds good to me.',
  'Thanks. Is there anything you need from me?',
];

export function suggestReplies(message: Message): string[] {
  const name = message.author.name.split(' ')[0] ?? '';
  const text = plainExcerpt(message);
  for (const { pattern, replies } of rules) {
    const found = pattern.exec(text);
    // Patterns without a group leave found[1] undefined, hence the empty string.
    if (found) return replies(turnAround((found[1] ?? '').trim()), name);
  }
  return otherwise(name);
}
