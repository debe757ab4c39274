/** Replies of simulated colleagues. The first pattern that matches the message counts. */
const answers: [RegExp, string[]][] = [
  [/^\s*$/, ['Got it, thank you.', "Thanks, I'll have a look this afternoon."]],
  [/\bhow are (you|things)\b|\bhow('s| is) it going\b/i, ['Very well, thank you! And you?', 'Busy, but fine 🙂']],
  [
    /\b(minutes?|moment|zeit)\b.*\?|\bare you (free|available|there)\b|\bcan (we|i) (talk|call)\b/i,
    ['Sure, in ten minutes?', 'Yes, just call me.', 'After three?'],
  ],
  [/\b(thanks|thank you|thx|danke)\b/i, ["You're welcome!", 'Any time.', '🙂']],
  [/\b(please|can you|could you|bitte)\b/i, ['On it.', 'Sure, give me an hour.', "I'll do that right after lunch."]],
  [
    /\?/,
    ["Let me look that up, I'll write as soon as I know.", 'Good question! I have to ask around.', "I'll find out."],
  ],
  [/\b(bye|see you|tschüss|bis (morgen|später|dann))\b/i, ['See you!', 'See you 👋']],
  [/^\s*(hi|hello|hey|good (morning|afternoon)|hallo|guten \w+|moin)\b/i, ['Hi!', 'Hello! What can I do for you?']],
  [/./s, ['Okay!', 'Thanks for telling me.', '👍', 'Good to know.']],
];

/**
 * Picks the reply by turn number, so that repeated messages of the same sort get different
 * replies. "Thanks!" has three replies, and turn 4 gives 4 % 3 = 1, "Any time." Expects a whole
 * number from 0 upwards for `turn`.
 */
export function answerTo(text: string, turn: number): string {
  // Some pattern matches every text: the first takes empty or blank ones, and the last takes any
  // character, line breaks included. The empty defaults satisfy the type checker.
  const [, lines = []] = answers.find(([pattern]) => pattern.test(text)) ?? [];
  return lines[turn % lines.length] ?? '👍';
}
