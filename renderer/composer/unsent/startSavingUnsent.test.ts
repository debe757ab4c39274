// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import '../../app/lateBoundBundles';
import { expect, onTestFinished, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats, deleteChat, updateChat } from '../../chats/lifecycle/chatUpdates';
import { KV } from '../../foundation/KV';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { aChat } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import * as service from '../../server/chatService/composerExtras';
import { leftRooms } from '../drafts/leftRooms';
import { readServerDraftAsync, scheduleDraftSave } from '../drafts/serverDrafts';
import { setMessageBody } from '../send/draftActions';
import { sendMessageAsync } from '../send/sendMessageAsync';
import { openComposerDb } from './composerDb';
import { saveTypedDrafts, saveTypedSoon } from './savedDrafts';
import { fileKeyOf, loadSavedFile, saveUnsentFiles } from './savedFiles';
import { startSavingUnsent } from './startSavingUnsent';

const { dispatch, getState } = store;
/**
 * An unknown chat and a chat without text both read as an empty string.
 */
const draft = (chatId: string) => getState().chats.byId.get(chatId)?.messageBody ?? '';

/** Signs in and restores the stored drafts. `write` runs before they are restored. */
async function signIn(userId: number, write: () => unknown = () => {}): Promise<void> {
  // The stored records used below belong to an account key made of domain and user ID, such as
  // `acme|9` for user 9.
  localStorage.setItem('domain', 'acme');
  localStorage.setItem('UserID', String(userId));
  KV.AppConf = undefined;
  dispatch({ type: 'navigation/resetStates' });
  const session = { sessionId: 't', currentUserId: userId, isLoggedIn: true, sessionExpired: false };
  dispatch(authSliceActions.setCredentials({ ...session, domain: 'acme' }));
  dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5 }), G6: aChat({ id: 'G6', teamId: 6 }) }));
  // The chats exist by now but nothing has been restored, so text typed or a message sent in
  // `write` counts as early input that restoring must not lose.
  await write();
  // `startSavingUnsent` returns at once while an earlier session is still being followed. A test
  // must therefore call `endSession` before it signs in again.
  await dispatch(startSavingUnsent());
}

test('restores unsaved drafts after the next sign-in, but only for the same user', async () => {
  // Room 5 accepts its draft and room 6 fails, so at sign-out G5's text is on the server while
  // G6's exists on this device alone.
  const save = vi.spyOn(service, 'saveRoomDraft').mockImplementation(async (_token, roomId) => {
    if (roomId === 6) throw new TypeError('Failed to fetch');
    return {} as never;
  });
  const read = vi.spyOn(service, 'getRoomDraft').mockResolvedValue({ draft: null } as never);
  await signIn(7);
  for (const [chatId, roomId] of [['G5', 5] as const, ['G6', 6] as const]) {
    dispatch(saveTypedSoon(chatId, `For ${chatId}`));
    dispatch(scheduleDraftSave({ chatId, roomId, html: `For ${chatId}` }));
    // Waits for this room's save before the next chat gets its text, so that `lastCall` can't
    // belong to the other room.
    await vi.waitFor(() => expect(save.mock.lastCall?.[1]).toBe(roomId));
  }
  endSession();
  const kept = async () => {
    const drafts = await (await openComposerDb()).getAll('drafts');
    return drafts.map(({ chatId, isParked = false }) => [chatId, isParked]);
  };
  const unsaved = [['G6', false]];
  // Polls because `stopKeeping` starts the deletion without awaiting it. G5's draft was saved and
  // is deleted, while G6's stays and isn't parked, as the session hadn't expired.
  await vi.waitFor(async () => expect(await kept()).toEqual(unsaved));
  // User 8 has the same rooms but another account key, so user 7's stored text must not appear.
  await signIn(8);
  expect([draft('G5'), draft('G6')]).toEqual(['', '']);
  endSession();
  await signIn(7);
  // G5 is empty because its stored copy was deleted at sign-out and the mocked server has no draft
  // for it yet.
  expect([draft('G5'), draft('G6')]).toEqual(['', 'For G6']);
  expect(await kept()).toEqual(unsaved);
  // The composer hasn't shown the server's draft since the sign-in. So new text must be added to that draft instead of
  // replacing it.
  dispatch(navigationSliceActions.selectChat('G5'));
  dispatch(setMessageBody('Newer', 'G5'));
  read.mockResolvedValue({ draft: { body: 'For G5' } } as never);
  // The newer text comes first, then two line breaks and the server's draft. This relies on the
  // `storeDigest` call that `leaveSavedDrafts` makes at sign-out.
  expect(await dispatch(readServerDraftAsync(5))).toBe('Newer<br><br>For G5');
  endSession();
});

test('keeps a draft if the user is removed from its room while their session is expired', async () => {
  vi.spyOn(service, 'saveRoomDraft').mockResolvedValue({} as never);
  const read = vi.spyOn(service, 'getRoomDraft').mockResolvedValue({ draft: null } as never);
  // The name is set so that the last check can find it in `leftRooms` after the chat itself is
  // gone.
  await signIn(4, () => dispatch(updateChat({ id: 'G5', name: 'Launch' })));
  dispatch(saveTypedSoon('G5', 'On the server'));
  dispatch(scheduleDraftSave({ chatId: 'G5', roomId: 5, html: 'On the server' }));
  // The save must have succeeded before the sign-out, because `leaveSavedDrafts` parks only drafts
  // that are marked as saved.
  await vi.waitFor(() => expect(getState().chats.byId.get('G5')?.draftPreview).toBe('On the server'));
  // Must come before `endSession`: `stopKeeping` reads `sessionExpired` to choose between parking
  // and deleting. In the reverse order, the stored copy would be deleted.
  dispatch(authSliceActions.markSessionExpired());
  endSession();
  // The server now refuses to return the draft, which leaves the parked copy as the only source of
  // the text.
  read.mockRejectedValue({ status: 403, error: { code: 'forbidden', message: 'No.' } });
  await signIn(4, () => dispatch(deleteChat('G5')));
  await vi.waitFor(() =>
    expect(leftRooms.all('acme|4')).toMatchObject([{ roomId: 5, name: 'Launch', body: 'On the server' }]),
  );
  expect(getState().chats.byId.has('G5')).toBe(false);
  endSession();
});

test('merges a stored draft with text that the user types before the draft is restored', async () => {
  // With each save failing, the draft stays unsaved and therefore survives the sign-out.
  vi.spyOn(service, 'saveRoomDraft').mockRejectedValue(new TypeError('Failed to fetch'));
  await signIn(9);
  dispatch(saveTypedSoon('G5', 'Earlier'));
  // No wait is needed after typing, because `stopKeeping` writes the typed text before it stops
  // saving drafts.
  endSession();
  await signIn(9, () => {
    dispatch(saveTypedSoon('G5', 'and now'));
    // Writes the new text under the same key before the stored draft is restored. `Earlier` must
    // survive this write.
    dispatch(saveTypedDrafts());
  });
  expect(draft('G5')).toBe('Earlier<br>and now');
  await vi.waitFor(async () => {
    // The key consists of account and chat. The merged text must be stored too, not just shown, or
    // another restart would bring back one part of it.
    const kept = await (await openComposerDb()).get('drafts', ['acme|9', 'G5']);
    expect(kept?.messageBody).toBe('Earlier<br>and now');
  });
});

test('on a full disk, tries to store an attached file only once a minute while the user types', async () => {
  // Only `setTimeout` is faked, so the test can skip the one-minute pause while promises keep
  // running normally.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const told = vi.spyOn(console, 'error').mockImplementation(() => {});
  // The spy sits on the prototype, so it affects `put` on every object store.
  const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('The disk is full.', 'QuotaExceededError');
  });
  const file = new File(['Plan'], 'plan.txt');
  saveUnsentFiles([file]);
  await vi.waitFor(() => expect(told).toHaveBeenCalled());
  saveUnsentFiles([file]);
  // Gives a second attempt, if one had started, time to reach `put` before the calls are counted.
  await openComposerDb();
  expect(put).toHaveBeenCalledTimes(1);
  put.mockRestore();
  vi.advanceTimersByTime(60_000);
  saveUnsentFiles([file]);
  // Polls because `saveUnsentFiles` returns nothing that could be awaited.
  await vi.waitFor(async () => expect((await loadSavedFile(fileKeyOf(file)))?.name).toBe('plan.txt'));
});

test('stores an attached file later if the database could not be opened at first', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // Makes the import below load new module instances, free of state from earlier tests such as an
  // open database. The static imports at the top keep their old instances, so this test must use
  // `files`.
  vi.resetModules();
  const files = await import('./savedFiles');
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Only the first attempt to open fails. The next one reaches the real implementation, so the
  // retry after a minute can succeed.
  vi.spyOn(indexedDB, 'open').mockImplementationOnce(() => {
    throw new DOMException('The disk is full.', 'QuotaExceededError');
  });
  const file = new File(['Plan'], 'plan.txt');
  files.saveUnsentFiles([file]);
  await vi.waitFor(() => expect(logged).toHaveBeenCalled());
  vi.advanceTimersByTime(60_000);
  files.saveUnsentFiles([file]);
  await vi.waitFor(async () => expect((await files.loadSavedFile(files.fileKeyOf(file)))?.name).toBe('plan.txt'));
});

test('after a restart, puts a message back into the composer if the app was closed before sending it', async () => {
  // The draft merging test leaves its session open, and `signIn` would restore nothing while that
  // session is still followed.
  endSession();
  const db = await openComposerDb();
  const now = new Date();
  // `arrived` and `held` are at the same stage, and differ only in that the server's list contains
  // the first. `lost` was being sent when the app closed, so its outcome is unknown.
  for (const [clientUuid, stage, fromUserId] of [
    ['arrived', 'held', 3],
    ['held', 'held', 3],
    ['lost', 'sending'],
  ] as const) {
    // `lost` has no `fromUserId`. The last check expects it to be attributed to user 3, who is
    // signed in.
    const args = { fromUserId, chatId: 'G5', teamId: 5, isGroupChat: true, message: `Was ${clientUuid}` };
    await db.put('sends', {
      clientUuid,
      account: 'acme|3',
      createdAt: now.getTime(),
      stage,
      args,
      fileKeys: [],
    });
  }
  const message = { id: 9, room_id: 5, user_id: 3, body: 'Was arrived', created_at: now.toISOString() };
  // The `client_uuid` ties this server message to the stored one, which shows that it was
  // delivered.
  vi.spyOn(chatService, 'listMessages').mockResolvedValue({
    messages: [{ ...message, client_uuid: 'arrived' }],
  } as never);
  await signIn(3);
  // Only the held message that the server doesn't have returns to the composer.
  expect(draft('G5')).toBe('Was held');
  const { messages, chats, failedMessages } = getState();
  const shown = chats.byId.get('G5')?.messageIds.map((key) => messages.byId.get(key)?.message);
  // Sorted because the order of the messages isn't part of this test.
  expect(shown?.toSorted()).toEqual(['Was arrived', 'Was lost']);
  const failed = failedMessages.failedMessagesChats.G5?.map(({ msgObj }) => [msgObj.message, msgObj.userId]);
  expect(failed).toEqual([['Was lost', 3]]);
});

test('keeps a refused message that was sent before the stored messages are restored', async () => {
  endSession();
  vi.spyOn(chatService, 'sendMessage').mockRejectedValue({ status: 422, error: { code: 'refused', message: 'No.' } });
  const failed = () => getState().failedMessages.failedMessagesChats.G5?.map(({ msgObj }) => msgObj.message);
  const message = { fromUserId: 2, chatId: 'G5', teamId: 5, isGroupChat: true, message: 'Early' };
  // Sent before `startSavingUnsent` runs, so it is stored by the first `saveSends` call in
  // `follow` and not by a store change.
  await signIn(2, () => dispatch(sendMessageAsync(message)));
  // Listed once: its client UUID is in `current` in savedSends.ts, so `loadSavedSends` skips it.
  expect(failed()).toEqual(['Early']);
  endSession();
  await signIn(2);
  // The sign-out has cleared `current`, so this time the message is restored from the database.
  expect(failed()).toEqual(['Early']);
});
