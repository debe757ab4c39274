import { describe, expect, it } from 'vitest';
import {
  ackReportSchema,
  chatMessageSchema,
  messageCreatedSchema,
  messagePageSchema,
  sendMessageResponseSchema,
  storedMessageOf,
  threadFollowSchema,
  threadListSchema,
  threadResponseSchema,
} from './messages';
import { refused, same, testResponses } from './testResponses';

describe('schemas for server responses about messages', () => {
  const message = { id: 9, body: 'Hello', created_at: '2026-01-05T09:00:00Z' };
  const thread = { parent: message, replies: [message] };
  testResponses([
    ['a message with only its ID', chatMessageSchema, { id: '9' }, same],
    ['a message without id', chatMessageSchema, { body: 'Hello' }, refused],
    [
      'a message with undeclared keys at every level',
      chatMessageSchema,
      { ...message, poll: { id: 1 }, attachments: [{ id: 1, extra: 1 }], parent: { id: 8, extra: 1 } },
      same,
    ],
    [
      'a message with both lists of reactions',
      chatMessageSchema,
      { id: 1, reactions: [{ key: 'like' }], reaction_data: [] },
      same,
    ],
    ['a message whose reactions are not a list', chatMessageSchema, { id: 1, reaction_data: { like: 1 } }, refused],
    [
      'a message with a GIF',
      chatMessageSchema,
      { id: 1, attachment: { media_type: 'gif', processing_status: null } },
      same,
    ],
    [
      'a message with an unknown kind of media',
      chatMessageSchema,
      { id: 1, attachment: { media_type: 'audio' } },
      refused,
    ],
    ['a page with one invalid message', messagePageSchema, { messages: [message, { body: 'Hello' }] }, refused],
    ['a pushed message', messageCreatedSchema, { ...message, roomId: '7', author_is_ai: true, extra: 1 }, same],
    ['a thread without summary', threadResponseSchema, { ...thread, summary: null }, same],
    ['a thread with an empty summary', threadResponseSchema, { ...thread, summary: {} }, refused],
    ['a thread list', threadListSchema, { threads: [{ root: message, room: { id: 1 } }], next_before: null }, same],
    ['a response that does not say whether the user follows the thread', threadFollowSchema, { root_id: 1 }, refused],
    [
      'a report without the users who have not acknowledged the message yet',
      ackReportSchema,
      { message_id: 1, acknowledged: [] },
      refused,
    ],
  ]);

  const sends: [title: string, response: unknown, stored: unknown][] = [
    ['a queued message', { status: 'queued', client_uuid: 'u-1' }, null],
    ['the message itself', message, message],
    ['a message without text', { id: 9, created_at: 1 }, { id: 9, created_at: 1 }],
    ['a message whose text is under "message" too', { ...message, message: 'Hello' }, { ...message, message: 'Hello' }],
    ['an object that contains the message', { message }, message],
  ];
  testResponses(
    sends.map(([title, response]) => [`a response to a send: ${title}`, sendMessageResponseSchema, response, same]),
  );
  testResponses([['a response to a send: nothing', sendMessageResponseSchema, { message: null }, refused]]);

  it.each([...sends, ['nothing', { message: null }, null], ['no response', undefined, null]])(
    'finds the stored message in the response to a sent message: %s',
    (_title, response, stored) => {
      expect(storedMessageOf(response)).toEqual(stored);
    },
  );
});
