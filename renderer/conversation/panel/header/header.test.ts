// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../../auth/authSlice';
import { addChats } from '../../../chats/lifecycle/chatUpdates';
import { readChatOverlay } from '../../../chats/store/chatOverlay';
import { Conf } from '../../../foundation/config/Conf';
import { nextRequestNumber } from '../../../foundation/session/ChangeLog';
import { store } from '../../../foundation/store/store';
import { Table } from '../../../foundation/store/Table';
import type { Message } from '../../../server/chatAdapters/records';
import { aChat, aMessage } from '../../../server/chatAdapters/testRecords';
import { chatService } from '../../../server/chatService/chatService';
import { hasOwnDeletableMessage } from './hasOwnDeletableMessage';
import { MUTE_DURATIONS, muteConversationAsync, unmuteConversationAsync } from './muteConversation';

/**
 * The tests use the app's real store, and only calls to the chat service are replaced.
 */
const { dispatch, getState } = store;
const muteOf = (chatId: string) => {
  const chat = getState().chats.byId.get(chatId);
  return [chat?.isMuted, chat?.muteEndTime];
};

// The reset comes first, because the credentials and the chat have to be in the store when a test
// starts. Restoring the mocks keeps a replaced service call from leaking into the next test.
beforeEach(() => {
  vi.restoreAllMocks();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5, isMuted: false, muteEndTime: null }) }));
});

it('shows a chat as muted when the server has accepted the mute, even if an outdated response says otherwise', async () => {
  // Rejects only the first call. The thunk has to report this as false instead of throwing, and
  // the chat must stay unmuted.
  const mute = vi.spyOn(chatService, 'muteRoom').mockRejectedValueOnce({ error: { code: 'no', message: 'Not now.' } });
  expect(await dispatch(muteConversationAsync(5, 99))).toBe(false);
  expect(muteOf('G5')).toEqual([false, null]);

  mute.mockResolvedValue(undefined as never);
  // Taken before the mute, so it stands for a request whose response may still carry the old
  // state. The overlay must return the mute for this number.
  const asked = nextRequestNumber();
  expect(await dispatch(muteConversationAsync(5, 99))).toBe(true);
  expect(muteOf('G5')).toEqual([true, 99]);
  expect(readChatOverlay('G5', asked)).toEqual({ isMuted: true, muteEndTime: 99 });
  // An end of null means a mute without an end, so the chat stays muted and only the end time
  // changes.
  await dispatch(muteConversationAsync(5, null));
  expect(muteOf('G5')).toEqual([true, null]);
});

it('loads the messages again when the user unmutes a chat', async () => {
  vi.spyOn(chatService, 'unmuteRoom').mockResolvedValue(undefined as never);
  const list = vi.spyOn(chatService, 'listMessages').mockResolvedValue({ messages: [] } as never);
  // The chat has to be the open one here, since the test expects its messages to be requested.
  dispatch({ type: 'navigation/selectChat', payload: 'G5' });
  expect(await dispatch(unmuteConversationAsync(5))).toBe(true);
  expect(muteOf('G5')).toEqual([false, null]);
  // The second argument of the first request is the room ID 5, not the chat ID 'G5'.
  expect(list.mock.calls[0]?.[1]).toBe(5);
});

it('ends a mute of one week at the same time of day, even if the clocks change', () => {
  Conf.Get().merge({ UserTimeZone: 'Berlin' });
  // The offset changes from +01:00 to +02:00 within the following week. A mute that ends at the
  // same time of day therefore lasts 167 hours, not 168.
  const start = Date.parse('2026-03-25T09:00:00+01:00');
  const endOf = (value: string) => MUTE_DURATIONS.find((each) => each.value === value)?.endFrom(start);
  expect(endOf('1 week')).toBe(Date.parse('2026-04-01T09:00:00+02:00'));
  // This duration is a fixed span: 24 × 60 × 60 × 1000 = 86,400,000 milliseconds.
  expect(endOf('24 hours')).toBe(start + 86_400_000);
  expect(endOf('Until Unmuted')).toBeNull();
});

it('finds out whether a chat contains a message that the user has sent and can delete', () => {
  // The user's ID is passed as the string '7' while the message has the number 7, so the test also
  // covers the conversion.
  const has = (message: Partial<Message>) =>
    hasOwnDeletableMessage(['k'], Table.of({ k: aMessage({ id: 'k', serverId: 3, userId: 7, ...message }) }), '7');
  // The unchanged message qualifies. Each of the others differs in one field, which alone must be
  // enough to rule it out.
  expect([has({}), has({ serverId: null }), has({ isSystemMsg: true }), has({ userId: 8 })]).toEqual([
    true,
    false,
    false,
    false,
  ]);
});
