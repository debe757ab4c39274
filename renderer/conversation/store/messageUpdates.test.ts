// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { KV } from '../../foundation/KV';
import { store } from '../../foundation/store/store';
import { aChat } from '../../server/chatAdapters/testRecords';
import { addMessage, messagePanelReplaceMessageId, updateMessage } from './messageUpdates';

it('replaces the temporary key of a sent message in the chat and in the saved history', () => {
  const postMessage = vi.fn();
  // The spy stands in for the history worker, so the test can read what the thunks send to it.
  KV.chatHistoryWorker = { postMessage } as unknown as Worker;
  const { dispatch } = store;
  dispatch(addChats({ G5: aChat({ messageIds: ['a', 'pending_x'], lastMsgId: 'pending_x' }) }));
  dispatch(addMessage({ id: 'pending_x', chatId: 'G5', teamId: 5, createdAt: 3 }));

  // No message has this key, so both thunks return before they write to the history.
  dispatch(messagePanelReplaceMessageId({ oldMessageId: 'unknown', newMessageId: 'b' }));
  dispatch(updateMessage({ id: 'unknown', message: 'x' }));
  expect(postMessage).not.toHaveBeenCalled();

  // The time is passed as a string. The reducer converts it to the number 4 that is expected
  // below.
  dispatch(messagePanelReplaceMessageId({ oldMessageId: 'pending_x', newMessageId: '5_4_77', newCreatedAt: '4' }));
  dispatch(updateMessage({ id: '5_4_77', isEdited: true }));
  const { chats, messages } = store.getState();
  expect(chats.byId.get('G5')).toMatchObject({ messageIds: ['a', '5_4_77'], lastMsgId: '5_4_77' });
  expect(messages.byId.get('5_4_77')).toMatchObject({ createdAt: 4, isEdited: true });
  // The new key must reach the history before the update, because the update already uses that
  // key.
  expect(postMessage.mock.calls.map(([{ type }]) => type)).toEqual([
    'HISTORY_SET_UPDATEMESSAGEID',
    'HISTORY_SET_UPDATEMESSAGE',
  ]);
  // The update contained only `isEdited`, so `createdAt` shows that the history also gets fields
  // of the stored message. `id` is the chat's ID here, not the message's.
  expect(postMessage.mock.calls[1]?.[0].payload).toMatchObject({ id: 'G5', message: { isEdited: true, createdAt: 4 } });
  KV.chatHistoryWorker = null;
});

it('removes the translation when the text of a message changes', () => {
  const { dispatch } = store;
  const shown = () => store.getState().messages.byId.get('t');
  dispatch(addMessage({ id: 't', message: 'Hallo' }));
  dispatch(updateMessage({ id: 't', translatedText: 'Hello', translationVisible: true }));
  // The text equals the stored one, so `changeOfMessage` leaves the translation alone.
  dispatch(updateMessage({ id: 't', message: 'Hallo', isEdited: true }));
  expect(shown()?.translatedText).toBe('Hello');
  dispatch(updateMessage({ id: 't', message: 'Tschüss' }));
  expect(shown()?.translatedText).toBeNull();
});
