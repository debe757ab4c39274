// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { selectChatId } from '../../navigation/selectChatId';
import { aChat, aMessage } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { chatHeaderOperations } from '../panel/header/chatHeaderOperations';
import { visibleTranslation } from '../row/messageRowValues';
import { addMessages } from '../store/messageUpdates';
import { autoTranslateQueue } from './autoTranslateQueue';
import { autoTranslateRoomMessagesAsync } from './autoTranslateRoomMessagesAsync';
import {
  dismissAutoTranslateSuggestion,
  isAutoTranslateOn,
  readAutoTranslateRooms,
  readSuggestDismissed,
  setAutoTranslate,
} from './autoTranslateRooms';

/**
 * The ID also serves as the text, because the queue itself never reads the text.
 */
const request = (id: string) => ({ id, text: id });

beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers();
  // Vitest calls the returned function after each test, so later tests get real timers again.
  return () => vi.useRealTimers();
});

it('sends each request for a translation only once, and pauses between two requests', () => {
  const sent: string[] = [];
  const send = ({ id }: { id: string }) => sent.push(id);
  const queue = autoTranslateQueue();
  // The first request is sent during this call, without a timer. The second "a" and the request
  // without an ID are dropped.
  queue.enqueue(['a', 'b', 'a', ''].map(request), send);
  expect(sent).toEqual(['a']);
  queue.enqueue(['a', 'c'].map(request), send);
  // The pause of 300 ms began with "a". After 299 ms nothing more has been sent. Another 301 ms
  // make 600 in total, enough for "b" at 300 and "c" at 600.
  vi.advanceTimersByTime(299);
  expect(sent).toEqual(['a']);
  vi.advanceTimersByTime(301);
  expect(sent).toEqual(['a', 'b', 'c']);
  expect([queue.hasRequested('c'), queue.hasRequested('d')]).toEqual([true, false]);
});

it('sends the next request for a translation even if the previous one could not be sent', () => {
  const send = vi.fn().mockImplementationOnce(() => {
    throw new Error('offline');
  });
  const queue = autoTranslateQueue();
  // The error reaches the caller and skips the line that would start the next timer, so "b" is
  // left waiting.
  expect(() => queue.enqueue([request('a'), request('b')], send)).toThrow('offline');
  // An empty list is enough to continue: no timer is running and the sending flag was reset
  // despite the error, so "b" is sent at once.
  queue.enqueue([], send);
  expect(send.mock.calls.map(([{ id }]) => id)).toEqual(['a', 'b']);
});

it('remembers in which rooms messages are translated automatically, and ignores invalid stored values', () => {
  // Only the value `true` counts as a mark, so room 6 with "yes" is off.
  localStorage.setItem('autoTranslateRooms', '{"5": true, "6": "yes"}');
  expect([isAutoTranslateOn(5), isAutoTranslateOn('6'), isAutoTranslateOn(null)]).toEqual([true, false, false]);
  // Broken JSON, an array and a bare number are all read as if nothing were stored.
  for (const unreadable of ['nothing', '[true]', '5']) {
    localStorage.setItem('autoTranslateRooms', unreadable);
    expect(readAutoTranslateRooms()).toEqual({});
  }
  // Removing room 7 must leave room 8 in place, and a missing room ID must not write anything.
  setAutoTranslate(7, true);
  setAutoTranslate(8, true);
  setAutoTranslate(7, false);
  setAutoTranslate(null, true);
  expect(readAutoTranslateRooms()).toEqual({ 8: true });
  dismissAutoTranslateSuggestion(9);
  expect(readSuggestDismissed()).toEqual({ 9: true });
});

it("requests each missing translation only once in a session, and never for the user's own messages", async () => {
  // The mocked answer contains no translation, so the messages still lack one afterwards. Only the
  // queue's memory can then prevent a second request.
  const translate = vi.spyOn(chatService, 'translateMessage').mockResolvedValue({ translated: false } as never);
  const fields = [
    { message: 'Guten Morgen' },
    { message: 'My own', userId: 7 },
    { message: 'Fertig', translatedText: 'Done' },
    { message: 'https://example.com/' },
    { message: 'Joined', isSystemMsg: true },
    { message: 'Bis morgen' },
  ];
  // Server IDs start at 1, so the expected 1 and 6 are the first and the last text. Those between
  // are the user's own, already translated, only a link, or a system message.
  const messages = fields.map((each, place) => aMessage({ ...each, id: `m${place}`, serverId: place + 1 }));
  const signIn = () => {
    store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
    store.dispatch(addMessages(Object.fromEntries(messages.map((message) => [message.id, message]))));
    store.dispatch(addChats({ G5: aChat({ messageIds: messages.map(({ id }) => id) }) }));
  };
  const asked = async () => {
    await store.dispatch(autoTranslateRoomMessagesAsync('G5'));
    // Long enough for the second request, which is sent 300 ms after the first.
    await vi.advanceTimersByTimeAsync(1000);
    // Empties the list of recorded calls, so each round returns only its own requests. The server
    // ID is the third argument of the call.
    return translate.mock.calls.splice(0).map(([, , serverId]) => serverId);
  };
  signIn();
  expect(await asked()).toEqual([]);
  setAutoTranslate(5, true);
  expect(await asked()).toEqual([1, 6]);
  expect(await asked()).toEqual([]);
  // Ending the session makes the queue forget its requests, so the same IDs are accepted again
  // after the next sign-in.
  endSession();
  signIn();
  expect(await asked()).toEqual([1, 6]);
});

it('shows the original texts again when the automatic translation is turned off, even if a translation arrives later', async () => {
  vi.spyOn(chatService, 'translateMessage').mockResolvedValue({ translated: true, body: 'Tomorrow' } as never);
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  const done = aMessage({ id: 'done', serverId: 11, message: 'Fertig', translatedText: 'Done' });
  // The queue belongs to its module and outlives a single test. This key must therefore differ
  // from those requested above.
  const late = aMessage({ id: 'late', serverId: 12, message: 'Morgen' });
  store.dispatch(addMessages({ done, late }));
  store.dispatch(addChats({ G5: aChat({ messageIds: ['done', 'late'] }) }));
  store.dispatch(selectChatId('G5'));
  const shown = () => ['done', 'late'].map((id) => visibleTranslation(store.getState().messages.byId.get(id) ?? {}));
  const turn = (isOn: boolean) => {
    setAutoTranslate(5, isOn);
    chatHeaderOperations(store.dispatch).translateMessages(isOn);
  };
  turn(true);
  // Turned off before the answer is handled. The late translation is still stored, but hidden.
  turn(false);
  await vi.advanceTimersByTimeAsync(1000);
  expect(shown()).toEqual(['', '']);
  turn(true);
  // No time passes after turning it on again: both translations are already in the store and only
  // have to be made visible.
  expect(shown()).toEqual(['Done', 'Tomorrow']);
});
