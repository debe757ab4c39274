// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { log } from '../../foundation/log/log';
import { streamStatusText } from '../turn/streamStatusText';
import { createCableConsumer } from './createCableConsumer';
import { handleAskAiStreamFrame } from './handleAskAiStreamFrame';

/**
 * Citations arrive with snake_case keys, and `cited` builds the camelCase form expected in the
 * event. The raw form still appears in the expected `metadata`, because metadata is passed on
 * unconverted.
 */
const citation = (id: number) => ({ room_id: 1, message_id: id, text: 'x' });
const cited = (id: number) => ({ roomId: 1, messageId: id, text: 'x' });

// Each pair is a raw message and the expected event. Wrongly typed content becomes an empty text,
// while an error message that is present but empty stays empty instead of getting the default
// sentence. The unusable citation `{}` yields to the one in `metadata`, and an array as `metadata`
// is dropped.
it.each([
  [
    { type: 'chunk', content: 5 },
    { type: 'delta', text: '' },
  ],
  [
    { type: 'status', message: 'a', details: { message: 'b' } },
    { type: 'status', status: 'working', message: 'b' },
  ],
  [
    { type: 'tool_progress', tool: 't' },
    { type: 'tool', event: 'executing', tool: 't', message: '' },
  ],
  [{ type: 'error' }, { type: 'error', message: 'Something went wrong.' }],
  [
    { type: 'error', message: '', content: 'x' },
    { type: 'error', message: '' },
  ],
  [{ type: 'answer_extras', conversation_id: 'c' }, null],
  [
    { type: 'complete', content: 'A', ai_affordances: { citations: [{}] }, metadata: { citations: [citation(2)] } },
    { type: 'complete', answer: 'A', metadata: { citations: [citation(2)] }, citations: [cited(2)] },
  ],
  [
    { type: 'complete', citations: [citation(1)], metadata: [] },
    { type: 'complete', answer: '', citations: [cited(1)] },
  ],
  [{ type: 'follow_up_action' }, null],
])('converts the server’s message %j to an event, or ignores it without a warning', (frame, event) => {
  const warn = vi.spyOn(log, 'warn');
  expect(handleAskAiStreamFrame(frame)).toEqual(event);
  expect(warn).not.toHaveBeenCalled();
});

// Every object inherits `toString`, so this case fails if the type is looked up in a plain object
// without checking for own keys.
it.each(['text', null, { type: 'toString' }, {}])(
  'ignores the invalid message %j from the server, and logs a warning',
  (frame) => {
    const warn = vi.spyOn(log, 'warn').mockReturnValue(undefined);
    expect(handleAskAiStreamFrame(frame)).toBeNull();
    expect(warn).toHaveBeenCalledOnce();
    // Restoring the spy resets its call count. Otherwise the next case would count this warning
    // too.
    warn.mockRestore();
  },
);

// The token must be percent-encoded, because a plain `+` in a query string can be read as a space.
// An address that already has a query gets `&` instead of a second `?`.
it.each([
  ['wss://a.example/cable', 'wss://a.example/cable?cable_token=a%2Bb%2F'],
  ['wss://a.example/cable?v=1', 'wss://a.example/cable?v=1&cable_token=a%2Bb%2F'],
])('adds the token to the WebSocket address %s', (address, opened) =>
  expect(createCableConsumer(address, 'a+b/').url).toBe(opened),
);

// Unsuitable texts, such as a tool name, markup or 210 characters, are replaced by a translation
// key. A known status selects a more specific key.
it.each([
  ['✅ Reading two files', undefined, 'Reading two files'],
  ['Working on your request...', undefined, 'ask_ai_progress_thinking'],
  ['search_chats', undefined, 'ask_ai_progress_thinking'],
  ['a b'.repeat(70), 'searching', 'ask_ai_progress_searching'],
  ['see <b>', undefined, 'ask_ai_progress_thinking'],
])('shows the server’s status %j as readable text', (message, status, shown) =>
  expect(streamStatusText(message, status)).toBe(shown),
);
