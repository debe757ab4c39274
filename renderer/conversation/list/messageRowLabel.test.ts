import { expect, it } from 'vitest';
import type { Message } from '../../server/chatAdapters/records';
import { aMessage } from '../../server/chatAdapters/testRecords';
import { messageRowLabel } from './messageRowLabel';

it.each<[string, Partial<Message>, string]>([
  ['the words without their formatting', { message: '- **Tents** &amp; poles' }, 'Zoe, Tents & poles'],
  ['nothing of a mere line', { message: '---' }, 'Zoe'],
  [
    'what was passed on',
    { message: '', forwardedFrom: { note: '', quotedText: 'The plan' } as never },
    'Zoe, The plan',
  ],
])('the label for screen readers contains %s', (_name, fields, label) => {
  expect(messageRowLabel(aMessage({ createdAt: null, ...fields }), { isOwn: false, name: 'Zoe' })).toBe(label);
});
