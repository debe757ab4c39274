// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { configLoaded, featureEnabledSet, preferencesLoaded } from '../../aiNotepad/aiNotepadSlice';
import { authSliceActions } from '../../auth/authSlice';
import { bootstrapLoaded } from '../../bootstrap/desktopBootstrapSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { platform } from '../../foundation/platform/platform';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { aChat } from '../../server/chatAdapters/testRecords';
import { useDockMenuState } from './useDockMenuState';

function Page() {
  useDockMenuState();
  return null;
}

it('sends the available actions and the recent chats to the host’s menus, once for each change', async () => {
  const send = vi.spyOn(platform.ipc, 'send').mockReturnValue(undefined);
  // The payload of the latest message, or undefined if nothing has been sent yet.
  const told = () => send.mock.calls.at(-1)?.[1];
  // The ID also serves as the time of the last message, so a higher number means a more recent
  // chat. `fields` is spread last and can override this.
  const chat = (id: number, name: string, fields: object = {}) =>
    aChat({ id: `G${id}`, teamId: id, name, isGroupChat: true, isShowChat: true, lastMsgCreatedAt: id, ...fields });
  const change = (...chats: Array<ReturnType<typeof chat>>) =>
    act(async () => void store.dispatch(addChats(Object.fromEntries(chats.map((each) => [each.id, each])))));
  store.dispatch(authSliceActions.setCredentials({ isLoggedIn: true, currentUserId: 7, sessionId: 't' }));
  // Gives access to the notepad but not to the chat app, which is why `newNote` is true and
  // `newMessage` false in the first message.
  const apps = ['chat', 'ai_notepad'].map((key) => ({ key, accessible: key !== 'chat' }));
  store.dispatch(bootstrapLoaded({ rail: { landing: null, apps }, business: { name: 'A' } } as never));
  await pageForTest()(<Page />);
  expect(told()).toEqual({ newMessage: false, askAi: false, newNote: true, recordMeeting: false, recentChats: [] });

  // "Record meeting" stays available if the company requires a consent notice, because the command shows this notice
  // before it records.
  await act(async () => {
    store.dispatch(configLoaded({ capture_enabled: true }));
    store.dispatch(featureEnabledSet(true));
    store.dispatch(preferencesLoaded({ consent_notice_required: true }));
  });
  expect(told()).toMatchObject({ recordMeeting: true });

  // Chats 7 and 8 are more recent than the chats expected below, so they would head the list if a
  // blank name or a hidden chat were let through.
  await change(
    chat(1, 'one'),
    chat(7, ' '),
    chat(8, 'hidden', { isShowChat: false }),
    chat(9, 'quiet', { lastMsgCreatedAt: 0 }),
  );
  // Added out of order and with a trailing space in each name, to show that the list is sorted by
  // time and the names are trimmed.
  await change(...[5, 3, 4, 6, 2].map((id) => chat(id, `chat ${id} `)));
  expect(told()).toMatchObject({ recentChats: [6, 5, 4, 3, 2].map((id) => ({ id: `G${id}`, name: `chat ${id}` })) });
  const { length } = send.mock.calls;
  // Chat 1 is the sixth most recent and the list holds five, so its new name doesn't change the
  // payload and no message may be sent.
  await change(chat(1, 'renamed'));
  expect(send).toHaveBeenCalledTimes(length);
});
