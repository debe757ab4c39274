// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { KV } from '../../foundation/KV';
import { store } from '../../foundation/store/store';
import type { NotificationRequest } from '../../notifications/notificationRecords';
import * as notification from '../../notifications/showNotification';
import { addUpdatePeopleData } from '../../people/addUpdatePeopleData';
import { receiveFirstView } from '../../recorder/bootstrap/recorderInbox';
import { featureEnabledSet } from '../../recorder/recorderSlice';
import type { Person } from '../../server/chatAdapters/records';
import { aChat } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { macNotificationHandlers, onNotificationExeData } from './notificationEvents';
import '../lateBoundBundles';

const { dispatch, getState } = store;
/**
 * `replyMessageCreatedAt` must not be 0, because the reply would then lose its quote. `isGroup` is
 * added per platform, as text for Windows and as a boolean for macOS.
 */
const record = { id: 5, teamId: 5, msg: 'On my way', replyMessageCreatedAt: 1, replyMessage: 'Coming?' };

// Covers two ways to fail. First the server refuses the message, which then stays in the chat as
// failed. Then the user is restricted, so nothing is sent and the text must return as a draft.
test.each([
  ['on Windows', () => onNotificationExeData('REPLY', { ...record, isGroup: 'TRUE' })],
  ['on macOS', () => macNotificationHandlers['reply-mac-notification']?.({ ...record, isGroup: true })],
])(
  'keeps the text of a reply that was typed into a notification when the reply can’t be sent (%s)',
  async (_name, reply) => {
    dispatch({ type: 'navigation/resetStates' });
    KV.isServerDown = false;
    dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
    // The key is 'G5' because the record has id 5 and is a group. The draft starts empty, so the
    // later check proves that the reply filled it.
    dispatch(addChats({ G5: { ...aChat(), messageBody: '' } }));
    vi.spyOn(chatService, 'markRead').mockResolvedValue({} as never);
    const send = vi.spyOn(chatService, 'sendMessage').mockRejectedValue({ status: 403, error: 'No' });
    reply();
    const message = expect.objectContaining({ body: 'On my way' });
    // The handlers don't return the promise of the reply, so the test has to poll for its effects.
    await vi.waitFor(() => expect(send).toHaveBeenCalledWith('t', 5, message));
    const failed = () => getState().failedMessages.failedMessagesChats.G5 ?? [];
    await vi.waitFor(() => expect(failed()).toMatchObject([{ msgObj: { message: 'On my way', userId: 7 } }]));

    // From here on, the user with id 7, who is the signed-in user, is restricted.
    dispatch(addUpdatePeopleData({ id: 7, name: 'Ann', isRestricted: true } as Person));
    reply();
    await vi.waitFor(() => expect(getState().chats.byId.get('G5')?.messageBody).toBe('On my way'));
    // Still one call, which came from the first reply. The second never reached the server.
    expect(send).toHaveBeenCalledTimes(1);
  },
);

// Windows returns only the id and a textual `isGroup`, while macOS returns the whole request.
test.each([
  ['on Windows', ({ id }: NotificationRequest) => onNotificationExeData('OPENCHAT', { id, isGroup: 'False' })],
  ['on macOS', (request: NotificationRequest) => macNotificationHandlers['click-mac-notification']?.(request)],
])('a click on a notification about a recording opens the recording (%s)', (_name, click) => {
  // Replaced so that the test can read the request and pass it back as the click.
  const show = vi.spyOn(notification, 'showNotification').mockReturnValue();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(featureEnabledSet(true));
  // Receiving the first view triggers the notification. Its request must lead back to recording
  // 17.
  dispatch(receiveFirstView({ recording_id: 17, title: 'Tour', watcher: 'Ann' }));
  click(show.mock.lastCall?.[0] ?? {});
  expect(getState()).toMatchObject({ navigation: { showClipsPanel: true }, recorder: { viewerRequestedFor: 17 } });
});
