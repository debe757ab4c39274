// @vitest-environment jsdom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats, updateChat } from '../../chats/lifecycle/chatUpdates';
import { KV } from '../../foundation/KV';
import { store } from '../../foundation/store/store';
import * as toasts from '../../foundation/utils/showToast';
import { onRealtime } from '../../realtime/featureHooks';
import { TarnisRealtimeActions } from '../../realtime/TarnisRealtimeActions';
import type { Message } from '../../server/chatAdapters/records';
import { aChat, aMessage, messagePayload } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { addMessages } from '../store/messageUpdates';
import { sendForTranslation } from '../translation/sendForTranslation';
import { acknowledgeMessageAsync } from './acknowledgeMessageAsync';
import { deleteMessagesAsync } from './deleteMessagesAsync';
import { editMessageAsyncTarnis } from './editMessageAsyncTarnis';

const { dispatch, getState } = store;
const refusal = { error: { code: 'forbidden', message: 'Not yours' }, status: 403 };
const message = (id = 'm2') => getState().messages.byId.get(id);
const chat = () => getState().chats.byId.get('G5');

/**
 * Stores a message and appends its ID to the end of the chat's list. The ID isn't checked for
 * duplicates, so holding 'm2' again replaces its fields but passes a list that names it twice.
 */
function hold(id: string, fields: Partial<Message>): void {
  dispatch(addMessages({ [id]: aMessage({ ...fields, id }) }));
  dispatch(updateChat({ id: 'G5', messageIds: [...(chat()?.messageIds ?? []), id] }));
}

beforeEach(() => {
  localStorage.clear();
  // One of the tests below sets this to true, and the flag would otherwise stay set for the tests
  // after it.
  KV.isServerDown = false;
  // All tests share one store, so what the previous test left behind has to go before the new
  // records are added.
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // 'm2' is the last message of the chat, which is why the tests can follow changes to it in
  // `lastMsgPreview`. The count of 1 lets a confirmation bring it down to 0.
  dispatch(addChats({ G5: aChat({ lastMsgId: 'm2', importantMessageCount: 1, hasImportantMessages: true }) }));
  hold('m1', { serverId: 1 });
  hold('m2', { serverId: 2, message: 'Helo' });
  hold('m3', { serverId: 3 });
});

describe('an edit', () => {
  const edit = (body: string) => dispatch(editMessageAsyncTarnis({ messageId: 'm2', roomId: 5, body }));

  it('shows an edit at once, also in the chat list, and keeps showing it after the response', async () => {
    const response = messagePayload({ id: 2, body: 'Hello @[Ben](mention:9)', edited_at: '2024-05-02T10:00:00Z' });
    const send = vi.spyOn(chatService, 'editMessage').mockResolvedValue(response as never);
    const editing = edit('Hello @[Ben](mention:9)');
    expect(message()).toMatchObject({ message: 'Hello @9', isEdited: true });
    expect(chat()?.lastMsgPreview).toBe('Hello @Ben');
    await editing;
    // The server receives the full mention markup, not the shortened text that the store holds.
    expect(send).toHaveBeenCalledWith('t', 5, 2, { body: 'Hello @[Ben](mention:9)' });
    expect(message()).toMatchObject({ id: 'm2', message: 'Hello @9', userName: 'Ana Lima' });
  });

  it('reverts an edit that the server rejects', async () => {
    vi.spyOn(chatService, 'editMessage').mockRejectedValue(refusal);
    // The edit must resolve even though the server refuses it. A rejected promise would fail the
    // test here.
    await edit('Hello');
    expect(message()).toMatchObject({ message: 'Helo', isEdited: false });
    expect(chat()?.lastMsgPreview).toBe('Helo');
  });

  it('keeps a later edit when the server rejects an earlier one', async () => {
    // The first request is refused and the later one succeeds.
    vi.spyOn(chatService, 'editMessage').mockRejectedValueOnce(refusal).mockResolvedValue(undefined);
    // Both edits start before either response arrives. Undoing 'First' must not bring back 'Helo'
    // over the newer text.
    await Promise.all([edit('First'), edit('Second')]);
    expect(message()?.message).toBe('Second');
  });
});

describe('a deletion', () => {
  it('when the user deletes messages, tells other features only about those that had been sent', async () => {
    // Without a server ID there is nothing to delete on the server, so this message is just
    // removed from the store and never announced.
    hold('failed', { serverId: null, isSendFailed: true });
    const removed = vi.fn();
    const leave = onRealtime('messageRemoved', ({ serverId }) => removed(serverId));
    vi.spyOn(chatService, 'deleteMessage').mockResolvedValue(undefined);
    await dispatch(deleteMessagesAsync(5, ['m1', 'failed', 'm3']));
    // Ends the subscription, so that deletions in later tests don't reach this listener.
    leave();
    expect(chat()?.messageIds).toEqual(['m2']);
    expect(removed.mock.calls).toEqual([[1], [3]]);
  });

  it('a deleted message appears again if the server rejects the deletion, but not if the server no longer has the message', async () => {
    // Deletions in one room are sent one after the other in the given order, so the first answer
    // belongs to 'm2' and the second to 'm3'.
    vi.spyOn(chatService, 'deleteMessage')
      .mockImplementationOnce(async () => {
        // A new message arrives while 'm2' is out of the list. If the restored message were simply
        // appended, it would end up behind 'm4'.
        hold('m4', { serverId: 4 });
        throw refusal;
      })
      .mockRejectedValueOnce({ error: { code: 'message_not_found' }, status: 404 });
    await dispatch(deleteMessagesAsync(5, ['m2', 'm3']));
    // 'm2' is back between 'm1' and 'm4'. 'm3' stays away, because `message_not_found` means that
    // the goal of the deletion has been reached.
    expect(chat()?.messageIds).toEqual(['m1', 'm2', 'm4']);
  });
});

describe('confirming a message', () => {
  const confirm = () => dispatch(acknowledgeMessageAsync({ messageId: 'm2', roomId: 5 }));

  it('confirms a message only once, and then shows its hidden text', async () => {
    // The text is empty until the user confirms, and the response below delivers it.
    hold('m2', { serverId: 2, isImportant: true, message: '' });
    const revealed = messagePayload({ id: 2, body: 'Secret', ack_type: 'important' });
    // 'soon' can't be parsed as a date. The test still expects a positive `msgAckAt`, so an
    // unusable time from the server must not end up in the store as NaN.
    const response = { acknowledged_at: 'soon', ack_eligible_count: 4, message: revealed };
    const send = vi.spyOn(chatService, 'acknowledgeMessage').mockResolvedValue(response as never);
    // The second call starts while the first is still running, as with a double click. It must
    // neither send another request nor lower the count of important messages again.
    await Promise.all([confirm(), confirm()]);
    expect(send).toHaveBeenCalledOnce();
    expect(message()).toMatchObject({ message: 'Secret', markAsAcked: true, ackEligibleCount: 4 });
    expect(message()?.msgAckAt).toBeGreaterThan(0);
    expect(chat()).toMatchObject({ importantMessageCount: 0, lastMsgPreview: 'Secret' });
  });

  it('the chat list still shows "Sent an attachment" after the user has confirmed a message without text', async () => {
    hold('m2', { serverId: 2, isImportant: true, message: '' });
    // The response has an attachment but no text, so a preview taken from the body alone would be
    // empty.
    const file = messagePayload({ id: 2, body: '', attachments: [{ id: 3, filename: 'plan.pdf' }] });
    vi.spyOn(chatService, 'acknowledgeMessage').mockResolvedValue({ message: file } as never);
    await confirm();
    expect(chat()?.lastMsgPreview).toBe('Sent an attachment');
  });

  it('shows a message as unconfirmed again when the server rejects the confirmation', async () => {
    vi.spyOn(chatService, 'acknowledgeMessage').mockRejectedValue(refusal);
    await confirm();
    expect(message()).toMatchObject({ markAsAcked: false, msgAckAt: null });
  });
});

// Each row holds the response, the expected translation and the expected toasts. 'Helo ' differs
// from the text sent only by a space, so it counts as untranslated. In the third row, the server's
// own explanation is shown without its surrounding spaces.
it.each([
  [{ body: 'Hallo' }, 'Hallo', []],
  [{ body: 'Helo ' }, undefined, [['chat_translate_same_language', 'info']]],
  [{ translated: false, message: ' English already ' }, undefined, [['English already', 'info']]],
  [null, undefined, [['Not yours', 'error']]],
])(
  'when the server responds to a translation request with %j (null: an error), shows the translation or the reason why there is none',
  async (response, text, told) => {
    const showToast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
    const translate = vi.spyOn(chatService, 'translateMessage');
    if (response) translate.mockResolvedValue(response as never);
    else translate.mockRejectedValue(refusal);
    await dispatch(sendForTranslation({ id: 'G5_m2', text: 'Helo', announce: true }));
    expect(message()?.translatedText).toBe(text);
    // Compares the whole list of calls, so an additional toast fails the test too, and the empty
    // list in the first row demands silence.
    expect(showToast.mock.calls).toEqual(told);
  },
);

it('shows an error when the user translates a message while the server is down', async () => {
  // No response is mocked here, because the flag alone has to lead to the error.
  KV.isServerDown = true;
  const showToast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  await dispatch(sendForTranslation({ id: 'G5_m2', text: 'Helo', announce: true }));
  expect(showToast).toHaveBeenCalledWith('chat_translate_failed', 'error');
});

it('after the sign-out, ignores the errors of edits, deletions and other changes to messages', async () => {
  for (const operation of ['editMessage', 'deleteMessage', 'acknowledgeMessage', 'translateMessage'] as const) {
    vi.spyOn(chatService, operation).mockRejectedValue(refusal);
  }
  // The four changes are started but not awaited, so their rejections are handled only after the
  // teardown below.
  const work = [
    dispatch(editMessageAsyncTarnis({ messageId: 'm1', roomId: 5, body: 'x' })),
    dispatch(acknowledgeMessageAsync({ messageId: 'm2', roomId: 5 })),
    dispatch(deleteMessagesAsync(5, ['m3'])),
    dispatch(sendForTranslation({ id: 'G5_m1', text: 'x', announce: true })),
  ];
  dispatch(TarnisRealtimeActions.teardown());
  // Taken after the teardown, whose own changes to the state are therefore not counted.
  const left = getState();
  await Promise.all(work);
  // `toBe` compares the identity of the state object, so a late change in any part of the store
  // would be noticed, even one that writes equal values into a new object.
  expect(getState()).toBe(left);
});
