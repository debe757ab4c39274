/*
 * Checks which links, emoji, times and Markdown are found in a message. The table passes stored
 * texts through `classifyMessageText`, which decodes entities before it searches. The other two
 * tests call `hasMarkdownSyntax` and `isCallKindMessage` directly, so their texts are searched as
 * written. The table and the call test share one `patterns` object, so a pattern that kept state
 * between calls would let one case affect the next.
 */
import { expect, it } from 'vitest';
import { classifyMessageText, hasMarkdownSyntax, isCallKindMessage, messagePatternsOf } from './messageClassifier';

const domain = 'acme.example.com';
const patterns = messagePatternsOf(domain);
const call = `https://${domain}/msc/room/4`;
const screen = `https://${domain}/ds/4`;
/**
 * Covers both optional parts of the Klipy pattern, the `static2.` host and the query after `.gif`.
 */
const gif = 'https://static2.klipy.com/a/b.gif?x=1';

it.each([
  [`Join ${call}, now`, { vcRegexMatched: [call], urlRegexMatched: null }],
  // The quotation marks and brackets around a link don't belong to it.
  [`"${call}" (${screen})!`, { vcRegexMatched: [call], ssRegexMatched: [screen], urlRegexMatched: null }],
  [screen, { ssRegexMatched: [screen], urlRegexMatched: null }],
  [`https://${domain}/dsx https://evil.example/?${domain}/ds`, { ssRegexMatched: null }],
  [gif, { tenorRegexMatched: [gif], urlRegexMatched: null }],
  // Stored texts contain HTML entities. A link with "&amp;" only works when it is decoded.
  [
    'https://a.example/?x=1&amp;y=2 and www.b.example.',
    { urlRegexMatched: ['https://a.example/?x=1&y=2', 'www.b.example'] },
  ],
  ['write to ann@b.example', { emailRegexMatched: ['ann@b.example'] }],
  ['call at 3pm', { detectedMatched: true }],
  ['👩‍💻 and 🇩🇪 and 👍🏽 1️⃣ ❤️', { emojiRegexMatched: ['👩‍💻', '🇩🇪', '👍🏽', '1️⃣', '❤️'] }],
  [
    'plain text, 42 of it © 2024',
    {
      vcRegexMatched: null,
      ssRegexMatched: null,
      tenorRegexMatched: null,
      urlRegexMatched: null,
      emailRegexMatched: null,
      detectedMatched: null,
      emojiRegexMatched: null,
      hasMarkdownSyntax: false,
    },
  ],
])('finds links, emoji and other items in %j', (text, found) => {
  // `toMatchObject` compares only the listed keys, so a case names just the results it is about.
  // `urlRegexMatched: null` proves that a call, screen or GIF link isn't listed a second time as a
  // plain link.
  expect(classifyMessageText(text, patterns)).toMatchObject(found);
});

it('recognizes Markdown, but ignores single characters with another meaning, as in "2 * 3" or "snake_case"', () => {
  const formatted = [
    '**a**',
    '**5*3 a**',
    '**.env**',
    '**时间：**5月',
    '**长*宽*高**',
    'so *this* one',
    '_a b_',
    '~~x~~',
    '`x`',
    '# a',
    '> a',
    '- a',
    '1. a\n2. b',
    '```\na\n```',
  ];
  const links = ['[a](https://b.example)', '<https://b.example>', '| a |\n|---|', 'a\n---'];
  // "24. May or\n1. June" is plain because no line that begins with "1." or "2." follows its "1.".
  // "---" has no content besides marks, while "a\n---" above does.
  const plain = [
    '2 * 3 * 4',
    'snake_case_name',
    'a - b',
    '#5',
    '5 > 3',
    '@[Ann](mention:5)',
    '#[x](channel:5)',
    '* ',
    '~5',
    '***',
    '---',
    '```',
    '>>>',
    '>:(',
    '>100 orders',
    '>€100',
    '8. - 10. May',
    '24. May or\n1. June',
    '__init__.py',
    'SELECT a.*, b.* FROM a, b',
    'count(*) or max(*)',
    '*.png,*.jpg',
    '长*宽*高',
    String.raw`C:\Temp\*.*`,
  ];
  expect([...formatted, ...links].filter((text) => !hasMarkdownSyntax(text))).toEqual([]);
  expect(plain.filter(hasMarkdownSyntax)).toEqual([]);
});

it('recognizes an invitation to a call by its type or its link, even when the same message is checked twice', () => {
  const isCall = (message: string, msgSubType: string | null = null) =>
    isCallKindMessage({ message, msgSubType }, patterns);
  // The call link is checked twice because a pattern with a `g` flag would continue at its
  // `lastIndex` and miss it the second time. With "AVC", even an empty message is a call.
  expect([isCall(call), isCall(call), isCall(screen), isCall('', 'AVC'), isCall('hello')]).toEqual([
    true,
    true,
    true,
    true,
    false,
  ]);
});
