// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import '../../chats/joinRealtime';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { KV } from '../../foundation/KV';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import * as toasts from '../../foundation/utils/showToast';
import { onRealtime } from '../../realtime/featureHooks';
import { TarnisRealtimeActions } from '../../realtime/TarnisRealtimeActions';
import type { Reaction } from '../../server/chatAdapters/records';
import { aChat, aMessage, messagePayload } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import * as messages from '../../server/chatService/messages';
import { addReactionAsyncTarnis, removeReactionAsyncTarnis } from '../reactions/messageReactions';
import { addMessages } from '../store/messageUpdates';
import { deleteMessagesAsync } from './deleteMessagesAsync';
import { editMessageAsyncTarnis } from './editMessageAsyncTarnis';
import { resumeChanges } from './resumeChanges';

const { dispatch, getState } = store;
/**
 * A network failure without a status: the app can't tell whether the server has received the
 * change.
 */
const lost = new TypeError('Failed to fetch');
/**
 * An answer from the server, in contrast to `lost`. The change is reverted and this message is
 * shown to the user.
 */
const refusal = { error: { code: 'forbidden', message: 'Not yours' }, status: 403 };

/** The message as stored on the server. Null after its deletion. */
let there: { body: string; reactions: { emoji: string; user_ids: number[] }[] } | null;

const message = () => getState().messages.byId.get('m');
/**
 * Returns the emoji with which the signed-in user, whose ID is 7, has reacted.
 */
const ownReactions = () =>
  message()?.reactions.flatMap(({ key, user_ids }: Reaction) => (user_ids.includes(7) ? key : []));
const edit = (body: string) => dispatch(editMessageAsyncTarnis({ messageId: 'm', roomId: 5, body }));
const react = (reaction: string, isAdded = true) => {
  const change = isAdded ? addReactionAsyncTarnis : removeReactionAsyncTarnis;
  return dispatch(change({ messageId: 'm', userId: 7, reaction, roomId: 5 }));
};
/**
 * Push events identify the message by its server ID 77, while the store has it under the local ID
 * `m`.
 */
const pushEdit = (body: string) => dispatch(TarnisRealtimeActions.messageUpdated({ roomId: 5, id: 77, body }));
const pushReactions = (reactions: object[]) =>
  dispatch(TarnisRealtimeActions.messageReacted({ room_id: 5, message_id: 77, reactions }));

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  KV.isServerDown = false;
  // The session ends and the store is reset before the sign-in and before the chat and the message
  // are added, so that nothing is carried over from the previous test.
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // The message is the last one of the chat, so the preview of the chat depends on it too.
  dispatch(addChats({ G5: aChat({ lastMsgId: 'm', messageIds: ['m'], isDirty: false }) }));
  dispatch(addMessages({ m: aMessage({ id: 'm', serverId: 77, message: 'Helo' }) }));
  there = { body: 'Helo', reactions: [] };
  vi.spyOn(toasts, 'showToast').mockReturnValue('');
  // Reads `there` at the time of the call, so a check or a reload sees what the server has at that
  // moment, and null after a deletion.
  vi.spyOn(messages, 'readOneMessage').mockImplementation(
    async () => (there && messagePayload({ id: 77, ...there })) as never,
  );
  // Changes the stored text before it responds, so the response and later reads agree.
  vi.spyOn(chatService, 'editMessage').mockImplementation(async (_token, _room, _id, { body }) => {
    if (there) there.body = body;
    return messagePayload({ id: 77, body }) as never;
  });
});
afterEach(() => vi.useRealTimers());

it('sends several edits of a message one after the other, and always shows the latest text', async () => {
  const send = vi.mocked(chatService.editMessage);
  // The default mock is fetched first, so that the slow first request can still store its text
  // through it. This `store` hides the imported one within the test.
  const store = send.getMockImplementation() as typeof chatService.editMessage;
  send.mockImplementationOnce(async (...edited) => {
    await new Promise((resolve) => setTimeout(resolve, 2000));
    return store(...edited);
  });
  const both = [edit('Hello'), edit('Hello!')];
  // Both edits are visible at once, but only the first is sent. The second waits in the queue of
  // this message.
  expect([message()?.message, send.mock.calls.length]).toEqual(['Hello!', 1]);
  await vi.advanceTimersByTimeAsync(1000);
  // The event arrives after 1 second, while the first edit is still on its way. It contains the
  // text of that edit and must not replace the newer one on screen.
  pushEdit('Hello');
  expect(message()?.message).toBe('Hello!');
  // At 3 seconds the first request, which takes 2, has ended and the second has been sent.
  await vi.advanceTimersByTimeAsync(2000);
  expect(await Promise.all(both)).toEqual([true, true]);
  expect([message()?.message, there?.body]).toEqual(['Hello!', 'Hello!']);
});

it.each([
  ['stays when the server has it', true, 1],
  ['is sent again when the server lacks it', false, 2],
])('a change whose response was lost %s', async (_what, isStored, sent) => {
  const send = vi.spyOn(chatService, 'addReaction').mockResolvedValue(undefined);
  send.mockImplementationOnce(async () => {
    // The server stores the reaction and only then does the response get lost. In the other case
    // nothing is stored, so the check after the failure leads to a second request.
    if (isStored && there) there.reactions = [{ emoji: '👍', user_ids: [7] }];
    throw lost;
  });
  // After the lost response, the app checks whether the server has the change. The first check fails too.
  vi.mocked(messages.readOneMessage).mockRejectedValueOnce(lost);
  const reacting = react('👍');
  await vi.advanceTimersByTimeAsync(10_000);
  await reacting;
  // The reaction is visible in both cases. Only the number of requests tells whether the app has
  // looked before sending again.
  expect([ownReactions(), send.mock.calls.length]).toEqual([['👍'], sent]);
  expect(toasts.showToast).not.toHaveBeenCalled();
});

it('when the server is too busy for an edit, sends it again after the time that the server has asked for', async () => {
  vi.mocked(chatService.editMessage).mockRejectedValueOnce({ status: 429, retryAfterMs: 90_000 });
  const editing = edit('Hello');
  // One second before the 90 seconds are over, the edit is visible but hasn't reached the server.
  await vi.advanceTimersByTimeAsync(89_000);
  expect([message()?.message, there?.body]).toEqual(['Hello', 'Helo']);
  await vi.advanceTimersByTimeAsync(1000);
  expect([await editing, message()?.message, there?.body]).toEqual([true, 'Hello', 'Hello']);
});

it('when the server rejects one of two changes to a message, reverts only this one and shows the reason', async () => {
  // The changes are sent in the order of the calls, so 👍 gets the success and 🎉 the refusal.
  vi.spyOn(chatService, 'addReaction').mockResolvedValueOnce(undefined).mockRejectedValueOnce(refusal);
  await Promise.all([react('👍'), react('🎉')]);
  expect(ownReactions()).toEqual(['👍']);
  vi.mocked(chatService.editMessage).mockRejectedValueOnce(refusal);
  expect(await edit('Mine')).toBe(false);
  // The preview in the chat list must go back to the old text together with the message.
  expect([message()?.message, getState().chats.byId.get('G5')?.lastMsgPreview]).toEqual(['Helo', 'Helo']);
  // One toast is for the refused reaction, the other for the refused edit. The accepted reaction
  // causes none.
  expect(vi.mocked(toasts.showToast).mock.calls).toEqual([
    ['Not yours', 'error'],
    ['Not yours', 'error'],
  ]);
});

it('a reaction that the user has removed does not reappear when a push event still contains it', async () => {
  // Adding takes a second, so the removal is still waiting in the queue when the push event
  // arrives.
  vi.spyOn(chatService, 'addReaction').mockImplementation(
    () => new Promise((resolve) => setTimeout(() => resolve(undefined), 1000)),
  );
  vi.spyOn(chatService, 'removeReaction').mockResolvedValue(undefined);
  const both = [react('👍'), react('👍', false)];
  pushReactions([{ emoji: '👍', user_ids: [7, 9] }]);
  // The waiting removal is applied on top of the event's version. It takes out only user 7, and
  // the reaction of user 9 stays.
  expect(message()?.reactions).toEqual([{ key: '👍', user_ids: [9] }]);
  await vi.advanceTimersByTimeAsync(2000);
  await Promise.all(both);
  expect(message()?.reactions).toEqual([{ key: '👍', user_ids: [9] }]);
});

it('when the server is available again, sends the edits and deletions that were made while it was down', async () => {
  vi.spyOn(chatService, 'deleteMessage').mockImplementation(async () => {
    there = null;
  });
  KV.isServerDown = true;
  const editing = edit('Hello');
  // Even after a minute the edit hasn't been sent, yet it remains visible and isn't reported as
  // failed.
  await vi.advanceTimersByTimeAsync(60_000);
  expect([message()?.message, there?.body]).toEqual(['Hello', 'Helo']);
  KV.isServerDown = false;
  await vi.advanceTimersByTimeAsync(500);
  expect([await editing, there?.body]).toEqual([true, 'Hello']);
  KV.isServerDown = true;
  const deleting = dispatch(deleteMessagesAsync(5, ['m']));
  await vi.advanceTimersByTimeAsync(60_000);
  // The message disappears at once, although the server still has it with the edited text.
  expect([message(), there?.body]).toEqual([undefined, 'Hello']);
  KV.isServerDown = false;
  await vi.advanceTimersByTimeAsync(500);
  await deleting;
  expect([there, vi.mocked(toasts.showToast).mock.calls]).toEqual([null, []]);
});

it('turns a typed name into a mention, even if the server finds the person only after the user has saved the edit', async () => {
  const people = { users: [{ id: 8, name: 'Isabel Moss' }] };
  // The search for people takes 300 ms, so it ends after the edit was saved.
  const respond = () => new Promise((resolve) => setTimeout(() => resolve(people), 300));
  vi.spyOn(chatService, 'mentionableUsers').mockImplementation(respond as never);
  const editing = dispatch(
    editMessageAsyncTarnis({ messageId: 'm', roomId: 5, body: 'Ask @isa first', awaitedMention: '@isa' }),
  );
  expect(message()?.message).toBe('Ask @isa first');
  await vi.advanceTimersByTimeAsync(300);
  expect([await editing, there?.body]).toEqual([true, 'Ask @[Isabel Moss](mention:8) first']);
});

it('after an edit, keeps a newer text from a push event when the response with the older text arrives', async () => {
  // Both events arrive before the response, which still contains the first text. `changeMessage`
  // notices updates during a request and then doesn't show the message from the response.
  vi.mocked(chatService.editMessage).mockImplementationOnce(async () => {
    pushEdit('Mine');
    pushEdit('From my phone');
    // The server must have the newer text as well, because a change that was overtaken by a
    // version without it causes a reload.
    there = { body: 'From my phone', reactions: [] };
    return messagePayload({ id: 77, body: 'Mine' }) as never;
  });
  await edit('Mine');
  expect(message()?.message).toBe('From my phone');
});

// The second value is the text on the server after the restart, the third what the server must
// have once the changes are resumed. Null there means that the change is a deletion.
it.each([
  ['is sent again', 'Helo', { body: 'Hello', reactions: [] }],
  ['is dropped if the message was edited elsewhere', 'From my phone', { body: 'From my phone', reactions: [] }],
  ['is sent again if it was a deletion', 'Helo', null],
])('a change that was interrupted by a restart %s', async (_what, wordsThere, after) => {
  localStorage.setItem('domain', 'acme');
  localStorage.setItem('UserID', '7');
  KV.AppConf = undefined;
  const remove = vi.spyOn(chatService, 'deleteMessage').mockRejectedValue(lost);
  vi.mocked(chatService.editMessage).mockRejectedValueOnce(lost);
  // The check after the lost response fails too, so the change is still unsettled when the restart
  // comes.
  vi.mocked(messages.readOneMessage).mockRejectedValueOnce(lost);
  // Not awaited, because the restart interrupts the change.
  if (after) void edit('Hello');
  else void dispatch(deleteMessagesAsync(5, ['m']));
  await vi.advanceTimersByTimeAsync(500);
  // These three calls imitate the restart: the session ends, the store is emptied and the same
  // user signs in again. The message itself isn't loaded again.
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  there = { body: wordsThere, reactions: [] };
  // From here on a deletion succeeds. Until now each attempt has failed.
  remove.mockImplementation(async () => {
    there = null;
  });
  vi.mocked(messages.readOneMessage).mockRejectedValueOnce(lost);
  // The clock must advance while `resumeChanges` is running. Awaiting it alone would hang, because
  // its retries wait for fake timers.
  await Promise.all([dispatch(resumeChanges()), vi.advanceTimersByTimeAsync(10_000)]);
  expect(there).toEqual(after);
  // The first call of `resumeChanges` has already sent or dropped the change, so a second call must not send it again.
  there = { body: 'Helo', reactions: [] };
  // The server has the original text again, so an edit or a deletion that was still saved would be
  // carried out and change the result.
  await Promise.all([dispatch(resumeChanges()), vi.advanceTimersByTimeAsync(10_000)]);
  expect(there).toEqual({ body: 'Helo', reactions: [] });
});

it('tells other features only once about a deletion, even if a push event reports it before the request has ended', async () => {
  const removed = vi.fn();
  const leave = onRealtime('messageRemoved', ({ removed: record }) => removed(record?.id));
  // The push event reports the deletion first, then the response gets lost. The app thus learns of
  // the same deletion twice: from the event and from its own request.
  vi.spyOn(chatService, 'deleteMessage').mockImplementation(async () => {
    dispatch(TarnisRealtimeActions.messageDeleted({ roomId: 5, id: 77 }));
    there = null;
    throw lost;
  });
  const deleting = dispatch(deleteMessagesAsync(5, ['m']));
  await vi.advanceTimersByTimeAsync(5000);
  await deleting;
  // Unsubscribes, so that deletions in later tests don't reach this listener.
  leave();
  expect(removed.mock.calls).toEqual([['m']]);
  expect([message(), getState().chats.byId.get('G5')?.messageIds]).toEqual([undefined, []]);
});

it('keeps the text of a message that was loaded while its edit was being sent, if the server refuses the edit', async () => {
  // No message with this ID is in the store when the edit starts, so there is no earlier text to
  // return to.
  const id = '5_1000_78';
  vi.mocked(chatService.editMessage).mockImplementation(async () => {
    // The message is loaded while the request is running, just before the refusal.
    dispatch(addMessages({ [id]: aMessage({ id, serverId: 78, message: 'Helo' }) }));
    throw refusal;
  });
  expect(await dispatch(editMessageAsyncTarnis({ messageId: id, roomId: 5, body: 'Hello' }))).toBe(false);
  // Reverting must leave the loaded fields alone. Writing back the values from before the edit
  // would erase them, because none were known then.
  expect(getState().messages.byId.get(id)).toMatchObject({ message: 'Helo', mentionTags: {} });
});
