/*
 * Checks labels of messages that Zoe, and not the user, has sent, each case changing only the
 * fields it needs.
 */
import { expect, it } from 'vitest';
import type { Message } from '../../server/chatAdapters/records';
import { aMessage } from '../../server/chatAdapters/testRecords';
import { messageRowLabel } from './messageRowLabel';

it.each<[string, Partial<Message>, string]>([
  ['the text without its formatting', { message: '- **Tents** &amp; poles' }, 'Zoe, Tents & poles'],
  ['only the author if the message has no text', { message: ' ' }, 'Zoe'],
  [
    'the text of a forwarded message',
    { message: '', forwardedFrom: { note: '', quotedText: 'The plan' } as never },
    'Zoe, The plan',
  ],
])('the label for screen readers contains %s', (_name, fields, label) => {
  // Without a creation time the label has no time part, so the expected text doesn't depend on a
  // clock or time zone.
  expect(messageRowLabel(aMessage({ createdAt: null, ...fields }), { isOwn: false, name: 'Zoe' })).toBe(label);
});
