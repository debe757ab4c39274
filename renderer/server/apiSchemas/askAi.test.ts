/*
 * Passes sample server responses through the Ask AI schemas and compares the results. The rows
 * show three kinds of outcome: a response stays the same, is refused, or comes back with defaults
 * added or undeclared keys dropped. Missing lists become empty ones, whereas a missing `answer` is
 * refused, although null is accepted there.
 */
import { describe } from 'vitest';
import {
  actionRequestResponseSchema,
  askAiMessagesSchema,
  askAiSearchSchema,
  askAiSettingsSchema,
  cableTokenSchema,
  composerAssistSchema,
  suggestRepliesSchema,
} from './askAi';
import { refused, same, testResponses } from './testResponses';

describe('schemas for server responses about Ask AI', () => {
  // A complete, valid action. The refused rows below each change one field of it, so that only
  // this field can be the cause.
  const action = { verb: 'summarize', room_id: 1, in_thread: false, postable: true, may_reply: true };
  // Wraps an action in the metadata of a message, where the schema of the history expects it.
  const history = (chat_action: object) => ({
    messages: [{ role: 'assistant', content: 'Done', metadata: { chat_action } }],
  });
  // Empty lists are valid here, but null is not, as the row without formats shows. Undeclared keys
  // are dropped inside these settings, yet kept at the top level, as `extra` in the row before
  // shows.
  const assist = { modes: ['rewrite'], formats: [], context_scopes: [] };
  testResponses([
    ['an empty history', askAiMessagesSchema, { success: true }, { success: true, messages: [] }],
    ['a message without text', askAiMessagesSchema, { messages: [{ role: 'user' }] }, refused],
    ['a message that was created by a chat action', askAiMessagesSchema, history(action), same],
    ['an unknown chat action', askAiMessagesSchema, history({ ...action, verb: 'translate' }), refused],
    ['a chat action with a string as room ID', askAiMessagesSchema, history({ ...action, room_id: '1' }), refused],
    ['no suggestions', suggestRepliesSchema, {}, { suggestions: [] }],
    ['a search that found no answer', askAiSearchSchema, { answer: null }, { answer: null, citations: [] }],
    ['a search response without the answer field', askAiSearchSchema, { citations: [] }, refused],
    ['a connection without a channel', cableTokenSchema, { cable_token: 't', websocket: { url: 'wss://a' } }, same],
    ['a token without a connection', cableTokenSchema, { cable_token: 't' }, refused],
    ['AI settings without composer settings', askAiSettingsSchema, { flags: { any: [1] }, extra: 1 }, same],
    [
      'composer settings with undeclared keys, which are dropped',
      askAiSettingsSchema,
      { composer_assist: { ...assist, extra: 1 }, smart_replies: { context_scopes: [], extra: 1 } },
      { composer_assist: assist, smart_replies: { context_scopes: [] } },
    ],
    [
      'composer settings without formats',
      askAiSettingsSchema,
      { composer_assist: { ...assist, formats: null } },
      refused,
    ],
    ['composed text', composerAssistSchema, { text: 'Hello' }, same],
    ['composed text with an unknown outcome', composerAssistSchema, { text: 'Hello', outcome: 'failed' }, refused],
    [
      'a response about an action request that contains no request',
      actionRequestResponseSchema,
      { success: true },
      refused,
    ],
  ]);
});
