// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { hitSnippetSegments } from '../../chats/search/searchHits';
import { hiddenHost } from '../../foundation/messageText/LinkText';
import { markdownToPlainText } from '../../foundation/messageText/markdownToPlainText';
import { classifyMessageText, messagePatternsOf } from '../../foundation/messageText/messageClassifier';
import { processorTime } from '../../foundation/testing/processorTime';
import { parseRecordingMessage } from './parseRecordingMessage';

const classify = (text: string) => classifyMessageText(text, messagePatternsOf('acme.example'));

// Each row repeats a fragment that begins a match, such as "[a](", which never gets its closing
// bracket. A parser that scanned to the end of the text from each of the 25,000 brackets would
// need more than a billion steps.
it.each([
  ['See you tomorrow', ' ', '3pm', classify],
  ['', '@ann ', '3pm', classify],
  ['', '3pm ', '', classify],
  ['', '[a](', '', markdownToPlainText],
  ['', '](', '', (text: string) => hitSnippetSegments({ body: text })],
  ['https://acme.example/', '.', 'a', (text: string) => parseRecordingMessage(text, 'acme.example', 1)],
  ['', 'a.', '', (text: string) => hiddenHost(text, 'https://evil.example/')],
  ['', 'a.', '', (text: string) => hiddenHost(text, 'mailto:lena@evil.example')],
])('quickly parses a text that consists of "%s", thousands of "%s", and "%s"', (start, middle, end, read) => {
  // The length of each fragment divides 100,000, so the repeated part has that many characters in
  // each row.
  const text = start + middle.repeat(100_000 / middle.length) + end;
  // Only the time is checked, not what the parser returns.
  expect(processorTime(() => read(text))).toBeLessThan(900);
});
