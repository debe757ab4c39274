// @vitest-environment jsdom
import { beforeEach, expect, it, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { isViewAwaited } from '../../foundation/inputGuard/intendedTextField';
import { store } from '../../foundation/store/store';
import { aChat, aMessage } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { toggleProactiveHelpAsync } from './AskAiProactiveMenuItem';
import { openAskAiChatDraftAsync } from './openAskAiChatDraftAsync';
import { selectCatchUpSinceMessageId } from './selectCatchUpSinceMessageId';
import { useAnswerAsReplyAsync as answerAsReply } from './useAnswerAsReplyAsync';

const { dispatch, getState } = store;

beforeEach(() => {
  vi.restoreAllMocks();
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5 }) }));
});

// The archived room must make the call reject with the reason before any draft is handed over.
it('when the user is not allowed to write in a chat, copies no text into it and explains why', async () => {
  const room = { id: 5, room_type: 'channel', name: 'launch', archived: true, can_send_im: false };
  vi.spyOn(chatService, 'getRoom').mockResolvedValue(room as never);
  await expect(dispatch(openAskAiChatDraftAsync(5, 'Hi', () => true))).rejects.toThrow('This channel is archived.');
  // With a caller that is no longer interested, the same room gives false instead of an error,
  // because that check comes before the one for permission.
  expect(await dispatch(openAskAiChatDraftAsync(5, 'Hi', () => false))).toBe(false);
  expect(getState().chats.byId.get('G5')?.messageBody).toBe('');
});

it('treats the chat as loading until a suggested reply is in its text field', async () => {
  // Loading the room fails here, so the test also shows that the waiting state ends after a
  // failure and that the thunk doesn't reject.
  vi.spyOn(chatService, 'getRoom').mockRejectedValue(new TypeError('Failed to fetch'));
  const copying = dispatch(answerAsReply(5, null, 'Sure'));
  // Checked without awaiting first: the waiting state must begin synchronously, before the user
  // can type elsewhere.
  expect(isViewAwaited()).toBe(true);
  await copying;
  expect(isViewAwaited()).toBe(false);
});

it('sends a changed room setting again when the server doesn’t respond', async () => {
  vi.useFakeTimers();
  // Only the first request is lost; the next one succeeds.
  const update = vi.spyOn(chatService, 'updateRoom').mockRejectedValueOnce(new TypeError('Failed to fetch'));
  update.mockResolvedValue(undefined as never);
  const toggled = dispatch(toggleProactiveHelpAsync('G5'));
  // Fake time skips the pause before the second attempt. The timers must be advanced before the
  // thunk is awaited, or it would never finish.
  await vi.advanceTimersByTimeAsync(10_000);
  await toggled;
  vi.useRealTimers();
  expect(getState().chats.byId.get('G5')?.askAiProactiveEnabled).toBe(true);
  // Both requests must carry the same value. If the second one were computed from the already
  // changed store, it would ask for false.
  expect(update.mock.calls.map(([, , change]) => change)).toEqual(Array(2).fill({ ask_ai_proactive_enabled: true }));
});

// Counting three unread messages back from the newest gives 15, 13 and 11, so the start is 11.
// With no unread messages and no line there is no start. In the last case the line at m4 decides
// although the count is 0, which gives 14.
test.each([
  [3, null, 11],
  [0, null, null],
  [0, 'm4', 14],
])(
  'starts a summary of missed messages at the first unread one (unread messages: %i, "new messages" line: %s, start: %s)',
  (openUnreadCount, newMessagesLineId, since) => {
    // User 7 is the reader. Their own messages don't count as unread, so the three unread messages have the IDs 11, 13
    // and 15.
    const authors = [3, 3, 7, 3, 7, 3];
    const messages = authors.map((userId, place) => aMessage({ id: `m${place}`, serverId: 10 + place, userId }));
    const chat = aChat({ id: 'G5', messageIds: messages.map(({ id }) => id), openUnreadCount, newMessagesLineId });
    const state = getState();
    const byId = new Map(messages.map((message) => [message.id, message]));
    // The stub returns this chat for whatever ID is asked. The rest of the real state stays,
    // including the signed-in user 7, whom the selector needs to tell own messages from others.
    const chats = { ...state.chats, byId: { get: () => chat } };
    const withMessages = { ...state, chats, messages: { ...state.messages, byId } };
    expect(selectCatchUpSinceMessageId(withMessages as never, 'G5')).toBe(since);
  },
);
