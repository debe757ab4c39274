// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { KV } from '../../foundation/KV';
import { store } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { aChat, aMessage } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { addMessageIdToChat } from './addMessageIdToChat';
import { addChats, addPinnedList, moveChatToFirstPosition, setIsLockPinnedChats, setOpenedList } from './chatUpdates';
import { togglePinUnPin } from './pinChats';

const { dispatch } = store;
/**
 * Reads the state anew on each call, because a snapshot taken before a dispatch would not show its
 * result.
 */
const chats = () => store.getState().chats;

beforeEach(() => {
  localStorage.clear();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(addChats({ G5: aChat({ pinnedAt: null }), G6: aChat({ id: 'G6', teamId: 6 }) }));
  // G5 starts second, so a test can tell when it has moved to the top.
  dispatch(setOpenedList(['G6', 'G5']));
});

it('pins a chat at once, and unpins it when the server refuses', async () => {
  const pinRoom = vi.spyOn(chatService, 'pinRoom').mockRejectedValue(new Error('no'));
  const pinning = dispatch(togglePinUnPin('G5'));
  // Checked before the await: the thunk changes the lists synchronously, before the server has
  // answered.
  expect(chats()).toMatchObject({ pinnedChatIds: ['G5'], openChatIds: ['G6'] });
  expect(chats().byId.get('G5')?.isPinned).toBe(true);
  await pinning;
  expect(pinRoom).toHaveBeenCalledWith(store.getState().auth.sessionId, 5);
  // The rollback puts G5 back at the top of the open chats, not in its old second place.
  expect(chats()).toMatchObject({ pinnedChatIds: [], openChatIds: ['G5', 'G6'] });
  expect(chats().byId.get('G5')).toMatchObject({ isPinned: false, pinnedAt: null });
});

it('after several quick clicks on the pin of a chat, the last click decides, unless the server refuses it', async () => {
  const pinRoom = vi.spyOn(chatService, 'pinRoom').mockRejectedValueOnce(new Error('no')).mockResolvedValue();
  // The first success serves the first round of clicks and the second starts the next round, so
  // the last unpin is refused.
  vi.spyOn(chatService, 'unpinRoom').mockResolvedValueOnce().mockResolvedValueOnce().mockRejectedValue(new Error('no'));
  const click = (times: number) => Promise.all(Array.from({ length: times }, () => dispatch(togglePinUnPin('G5'))));
  // Pin, unpin, pin: the first pin is refused while newer clicks are under way, so nothing is
  // rolled back, and the last pin succeeds.
  await click(3);
  expect(chats().pinnedChatIds).toEqual(['G5']);
  pinRoom.mockRejectedValue(new Error('no'));
  // Unpin, pin, unpin: only the first succeeds. The refused last click returns the chat to the
  // state the server last accepted, which is unpinned, and not to the pinned state from before
  // this round.
  await click(3);
  expect(chats().pinnedChatIds).toEqual([]);
});

it('moves a chat with a new message to the top, but keeps the order of the pinned chats if the user has locked it', () => {
  dispatch(addPinnedList(['G1', 'G2']));
  dispatch(moveChatToFirstPosition('G5'));
  dispatch(setIsLockPinnedChats(true));
  // While the lock is on, G2 stays second. The same move after unlocking puts it first.
  dispatch(moveChatToFirstPosition('G2'));
  expect(chats()).toMatchObject({ openChatIds: ['G5', 'G6'], pinnedChatIds: ['G1', 'G2'] });
  dispatch(setIsLockPinnedChats(false));
  dispatch(moveChatToFirstPosition('G2'));
  expect(chats().pinnedChatIds).toEqual(['G2', 'G1']);
});

it('adds a new message to its chat and to the history cached on this device', () => {
  const postMessage = vi.fn();
  KV.chatHistoryWorker = { postMessage } as unknown as Worker;
  const message = aMessage({ id: '5_1_9' });
  // The message itself must be in the store first, because the next thunk receives only its key.
  dispatch({ type: 'ADD_MESSAGE', message });
  dispatch(navigationSliceActions.selectChat('G6'));
  dispatch(addMessageIdToChat('G5', '5_1_9'));
  // Adding the same key again must not list the message twice.
  dispatch(addMessageIdToChat('G5', '5_1_9'));
  expect(chats().byId.get('G5')).toMatchObject({
    messageIds: ['5_1_9'],
    lastMsgId: '5_1_9',
    messageIdInView: '5_1_9',
  });
  expect(chats().openChatIds).toEqual(['G5', 'G6']);
  expect(postMessage).toHaveBeenCalledWith({
    type: 'HISTORY_SET_CACHEDATA',
    payload: { id: 'G5', isGroupChat: true, teamId: 5, userId: null, messages: [message], downside: true },
  });
  KV.chatHistoryWorker = null;
});
