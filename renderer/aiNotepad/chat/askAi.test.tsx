// @vitest-environment jsdom
import { ReadableStream } from 'node:stream/web';
import { act } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { aiChatScopeSet, askAiPanelToggled, meetingUpserted } from '../aiNotepadSlice';
import { cancelNotepadChatStream } from '../notepadChatStream';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { aNote } from '../testRecords';
import { aiChatScopeFor } from './aiChatScope';
import { askAiAboutMeeting, setAiChatScope } from './aiChatScopeThunks';
import { streamNotepadChat } from './aiNotepadChatClient';
import { NotepadAskAiChat } from './NotepadAskAiChat';
import { loadNotepadChatHistory, sendNotepadChatMessage } from './notepadChatThunks';

const { dispatch, getState } = store;
const chat = () => getState().aiNotepad.aiChat;
/**
 * The empty line at the end completes the event.
 */
const delta = (text: string) => `data: ${JSON.stringify({ type: 'delta', text })}\n\n`;
/**
 * Uses `\r\n` where `delta` uses `\n`, so a response made of both covers both kinds of line
 * ending. `fields` can override the defaults.
 */
const complete = (fields: object = {}) =>
  `event: complete\r\ndata: ${JSON.stringify({
    message_id: 4,
    model: 'm',
    usage: null,
    answer: 'x',
    grounded: true,
    coverage_pct: 90,
    freshness: null,
    citations: [{ transcript_segment_id: 8, excerpt: 'Said' }],
    ...fields,
  })}\r\n\r\n`;

/** Returns a response that arrives in these pieces. `isOpen` keeps the connection open afterwards. */
function responseOf(pieces: ReadonlyArray<string | Uint8Array>, { isOpen = false, signal }: Partial<Opened> = {}) {
  const body = new ReadableStream<Uint8Array>({
    start(controller) {
      // Byte arrays go through unchanged, so a test can split a response at any byte.
      for (const piece of pieces)
        controller.enqueue(typeof piece === 'string' ? new TextEncoder().encode(piece) : piece);
      // If the stream stays open, the reader waits for more, as it does in the middle of a real
      // response.
      if (!isOpen) controller.close();
      // Makes the waiting read fail on abort, as `fetch` does. The client sees the aborted signal
      // and reports 'done' instead of an error.
      signal?.addEventListener('abort', () => controller.error(new DOMException('', 'AbortError')));
    },
  });
  return { body } as unknown as Response;
}
interface Opened {
  isOpen: boolean;
  signal: AbortSignal | null;
}

/**
 * Builds a new response per call, because a stream can be read only once.
 */
const respondWith = (...pieces: Parameters<typeof responseOf>[0]) =>
  vi.spyOn(service, 'sendChatMessage').mockImplementation(async () => responseOf(pieces));

/**
 * Reduces each event to one string: the text of a delta, the code of an error, or otherwise the
 * type.
 */
async function eventsOf(): Promise<string[]> {
  const seen: string[] = [];
  const { signal } = new AbortController();
  for await (const event of streamNotepadChat({ sessionId: 't', message: 'Why?' }, { signal }))
    seen.push(event.type === 'delta' ? event.text : event.type === 'error' ? event.code : event.type);
  return seen;
}

// Mocks and the earlier session are cleared before the new credentials are set. Both notes are
// completed, so the chat may cover them, and the empty history keeps a drawn chat from calling the
// server.
beforeEach(() => {
  vi.restoreAllMocks();
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  for (const id of [5, 6]) dispatch(meetingUpserted(aNote(id, { status: 'completed' })));
  dispatch(aiChatScopeSet(aiChatScopeFor('note', aNote(5))));
  vi.spyOn(service, 'getChatHistory').mockResolvedValue([]);
});

/**
 * The line that starts with a colon is neither an event name nor data, so the client has to skip
 * it.
 */
const bytes = new TextEncoder().encode(`: hello\n${delta('Zoë')}${complete()}`);
/**
 * "ë" takes two bytes in UTF-8, the first of which is 0xC3. Cutting right after it leaves half a
 * letter in the first piece, which the decoder must hold back until the second arrives.
 */
const inTwo = bytes.indexOf(0xc3) + 1;
// Unreadable events are skipped without ending the response. A last event counts without its empty
// line, as long as its data line is finished by a line break. Without that break, the line is
// dropped and the response counts as interrupted. The marker `[DONE]` alone doesn't complete a
// response either. In the last case, two data lines join into one JSON object, and the delta after
// the error isn't read.
test.each([
  ['in one piece', [bytes], ['Zoë', 'complete']],
  ['that is split in the middle of a letter', [bytes.slice(0, inTwo), bytes.slice(inTwo)], ['Zoë', 'complete']],
  [
    'with invalid and unknown events',
    ['data: {\n\n', 'data: 3\n\n', 'data: {"type":"x"}\n\n', complete()],
    ['complete'],
  ],
  ['without an empty line after the last event', [complete().trimEnd(), '\n'], ['complete']],
  ['that breaks off in its last line', [delta('A'), complete().trimEnd()], ['A', 'stream_interrupted']],
  ['that ends before the response is complete', [delta('A'), 'data: [DONE]\n\n'], ['A', 'stream_interrupted']],
  [
    'with an error from the server',
    ['event: error\ndata: {"code":"busy",\ndata: "message":"Later"}\n\n', delta('A')],
    ['busy'],
  ],
])('reads an AI response %s', async (_, pieces, events) => {
  respondWith(...pieces);
  expect(await eventsOf()).toEqual(events);
});

// An API error keeps its own code, while any other failure becomes 'network_error'.
test.each([
  [new AiNotepadApiError('forbidden', 'No'), 'forbidden'],
  [new TypeError('Failed to fetch'), 'network_error'],
])('returns an error code when a question to the AI fails', async (failure, code) => {
  vi.spyOn(service, 'sendChatMessage').mockRejectedValue(failure);
  expect(await eventsOf()).toEqual([code]);
});

test('keeps the text of a cancelled AI response, and ignores the rest of a response once the user has asked a new question', async () => {
  // Repeats the question as the response and stays open, so only an abort ends it.
  const ask = vi
    .spyOn(service, 'sendChatMessage')
    .mockImplementation(async (_token, { message }, signal) => responseOf([delta(message)], { isOpen: true, signal }));
  // Not awaited yet, because it can finish only after the cancellation below.
  const first = dispatch(sendNotepadChatMessage('One'));
  await vi.waitFor(() => expect(chat().messages.at(-1)?.content).toBe('One'));
  dispatch(cancelNotepadChatStream());
  await first;
  // The first message is the question, and the second keeps the text that had arrived before the
  // cancellation.
  expect(chat()).toMatchObject({ status: 'idle', messages: [{}, { content: 'One' }] });

  const second = dispatch(sendNotepadChatMessage('Two'));
  await vi.waitFor(() => expect(chat().messages.at(-1)?.content).toBe('Two'));
  ask.mockImplementation(async () => responseOf([complete()]));
  // 'Three' is sent while 'Two' is still being answered. Waiting for both shows that the end of
  // the older response doesn't disturb the newer one.
  await Promise.all([dispatch(sendNotepadChatMessage('Three')), second]);
  expect(chat().status).toBe('idle');
  // The excerpt becomes the citation's text. The server sent no meeting ID, so there is none here.
  expect(chat().messages.at(-1)?.citations).toEqual([{ segmentId: '8', text: 'Said' }]);
});

test('ignores the chat history if the conversation has changed while the history was being loaded', async () => {
  const known = { id: 1, role: 'user' as const, content: 'Before' };
  // Replaced by the promise's `resolve` once the history is requested, so the test decides when
  // the history arrives.
  let tell = (_: Array<typeof known> | undefined) => {};
  vi.spyOn(service, 'getChatHistory').mockImplementation(
    () =>
      new Promise((resolve) => {
        tell = resolve;
      }),
  );
  // Runs `meanwhile` after the request has started and before its result arrives. Each call
  // continues with the conversation that the previous one left, so the order of the checks
  // matters.
  const load = async (meanwhile: () => unknown, messages: Array<typeof known> | undefined) => {
    const loading = dispatch(loadNotepadChatHistory(5));
    await meanwhile();
    tell(messages);
    await loading;
    return chat().messages.map(({ content }) => content);
  };
  respondWith(delta('Yes'), complete());
  // The question sent during loading wins, and 'Before' is dropped.
  expect(await load(() => dispatch(sendNotepadChatMessage('Now')), [known])).toEqual(['Now', 'Yes']);
  // If the history couldn't be loaded, the conversation stays on the screen.
  expect(await load(() => {}, undefined)).toEqual(['Now', 'Yes']);
  // Nothing has changed in the meantime, so the history replaces the conversation.
  expect(await load(() => {}, [known])).toEqual(['Before']);
  // The new scope has cleared the conversation, and the late history must not fill it again.
  expect(await load(() => dispatch(setAiChatScope(aiChatScopeFor('all', null))), [known])).toEqual([]);
});

/**
 * Looks the field up each time, because opening another note creates a new element.
 */
const field = () => document.querySelector('textarea') as HTMLTextAreaElement;
async function type(text: string) {
  await act(async () => {
    // React overrides the `value` setter on the element to track changes. Calling the prototype's
    // setter goes around that, so React notices the new text when the input event arrives.
    Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value')?.set?.call(field(), text);
    field().dispatchEvent(new Event('input', { bubbles: true }));
  });
}
/**
 * The event has to bubble, because React listens at the root of the page.
 */
const press = (key: string, fields: KeyboardEventInit = {}) =>
  act(async () => field().dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, ...fields })));

test('when the user opens another note, the AI chat switches to it, and keeps the unsent question about the earlier note', async () => {
  const ask = respondWith(delta('**Ana**'), complete());
  dispatch(askAiPanelToggled(true));
  const draw = pageForTest();
  await draw(<NotepadAskAiChat meetingId={5} />);
  // The spaces are kept in the draft and removed only when the question is sent.
  await type(' Who? ');
  await draw(<NotepadAskAiChat meetingId={6} />);
  expect([field().value, getState().aiNotepad.aiChatScope.meetingId]).toEqual(['', '6']);
  await draw(<NotepadAskAiChat meetingId={5} />);
  expect(field().value).toBe(' Who? ');
  // Neither of these may send: the first is for a new line, the second belongs to an input method.
  await press('Enter', { shiftKey: true });
  await press('Enter', { isComposing: true });
  expect(ask).not.toHaveBeenCalled();
  await press('Enter');
  // The `strong` element proves that the answer was drawn as Markdown.
  await vi.waitFor(() => expect(document.querySelector('strong')?.textContent).toBe('Ana'));
  expect(ask.mock.calls[0]?.[1]).toEqual({ message: 'Who?', meetingId: '5' });
  // The field was disabled during the response, so the focus has come back to it.
  expect([field().value, document.activeElement]).toEqual(['', field()]);
});

test('asking the AI about a note moves the keyboard focus to the question, even if the chat is already open', async () => {
  dispatch(meetingUpserted(aNote(5, { has_ai_lifecycle: false })));
  await pageForTest()(<NotepadAskAiChat meetingId={5} />);
  // Without a change in streaming, the panel doesn't take the focus back by itself, so the focus
  // below comes from `askAiAboutMeeting`.
  field().blur();
  expect([dispatch(askAiAboutMeeting(5)), document.activeElement]).toEqual([true, field()]);
});

test('a question appears again in the text field if the user has opened another note while the AI was responding', async () => {
  vi.spyOn(service, 'sendChatMessage').mockImplementation(async (_token, _question, signal) =>
    responseOf([delta('Ana')], { isOpen: true, signal }),
  );
  dispatch(askAiPanelToggled(true));
  const draw = pageForTest();
  await draw(<NotepadAskAiChat meetingId={5} />);
  await type('Who pays?');
  await press('Enter');
  // Waits for part of the answer, so that the user leaves the note in the middle of a response.
  await vi.waitFor(() => expect(chat().messages.at(-1)?.content).toBe('Ana'));
  await draw(<NotepadAskAiChat meetingId={6} />);
  await draw(<NotepadAskAiChat meetingId={5} />);
  expect(field().value).toBe('Who pays?');
  await press('Enter');
  await vi.waitFor(() => expect(chat().messages.at(-1)?.content).toBe('Ana'));
  // Cancelling on the same note is different from leaving it: the question and the partial answer
  // stay in the conversation, and the field stays empty.
  await act(async () => dispatch(cancelNotepadChatStream()));
  expect([field().value, chat().messages.length]).toEqual(['', 2]);
});

test("a question that couldn't be sent appears again in the text field next to its note", async () => {
  // Holds the request open until the test rejects it.
  let refuse = (_: Error) => {};
  vi.spyOn(service, 'sendChatMessage').mockImplementation(() => new Promise((_resolve, reject) => (refuse = reject)));
  dispatch(askAiPanelToggled(true));
  const draw = pageForTest();
  await draw(<NotepadAskAiChat meetingId={5} />);
  // The first round stays on the note, and the second is on note 6 when the request fails. The
  // second round types nothing, because the first has put the question back into the field.
  for (const isAway of [false, true]) {
    if (!isAway) await type('Who pays?');
    await press('Enter');
    // The conversation already holds two messages, although the server hasn't responded.
    expect([field().value, chat().messages.length]).toEqual(['', 2]);
    if (isAway) {
      await draw(<NotepadAskAiChat meetingId={6} />);
      expect(field().value).toBe('');
    }
    await act(async () => refuse(new TypeError('Failed to fetch')));
    await draw(<NotepadAskAiChat meetingId={5} />);
    // After the failure, both messages are gone and the question is only in the field.
    expect([field().value, chat().messages]).toEqual(['Who pays?', []]);
  }
  // The app quits before the server has responded to the question.
  await press('Enter');
  endSession();
  // Removes the chat, so the text found below must come from the saved draft and not from the
  // component's state.
  await draw(null);
  await draw(<NotepadAskAiChat meetingId={5} />);
  expect(field().value).toBe('Who pays?');
});
