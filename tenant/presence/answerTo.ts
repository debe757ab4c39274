/** What colleagues say to what somebody has written: the first line of the table that fits. */
const answers: [RegExp, string[]][] = [
  [/^\s*$/, ['Got it, thank you.', "Thanks, I'll have a look this afternoon."]],
  [/\bhow are (you|things)\b|\bhow('s| is) it going\b/i, ['Very well, thank you! And you?', 'Busy, but fine 🙂']],
  [
    /\b(minute|moment|call|talk|free|available|zeit)\b.*\?/i,
    ['Sure, in ten minutes?', 'Yes, just call me.', 'After three?'],
  ],
  [/\b(thanks|thank you|thx|danke)\b/i, ["You're welcome!", 'Any time.', '🙂']],
  [
    /\?/,
    ["Let me look that up, I'll write as soon as I know.", 'I think so, but ask Noah to be sure.', 'Good question!'],
  ],
  [/^\s*(hi|hello|hey|good (morning|afternoon)|hallo|guten \w+|moin)\b/i, ['Hi!', 'Hello! What can I do for you?']],
  [/\b(please|can you|could you|bitte)\b/i, ['On it.', 'Sure, give me an hour.', "I'll do that right after lunch."]],
  [/./s, ['Okay!', 'Thanks for telling me.', '👍', 'Good to know.']],
];

export function answerTo(text: string, turn: number): string {
  const [, lines = []] = answers.find(([pattern]) => pattern.test(text)) ?? [];
  return lines[turn % lines.length] ?? '👍';
}
