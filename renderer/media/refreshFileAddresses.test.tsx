// @vitest-environment jsdom
import { act } from 'react';
import { useSelector } from 'react-redux';
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../auth/authSlice';
import { addMessage } from '../conversation/store/messageUpdates';
import { KV } from '../foundation/KV';
import { endSession } from '../foundation/session/sessionLife';
import { store } from '../foundation/store/store';
import { pageForTest } from '../foundation/testing/pageForTest';
import type { Attachment } from '../server/chatAdapters/records';
import { readOneMessage } from '../server/chatService/messages';
import { downloadAttachment, downloadFromNewAddress } from './downloadAttachment';
import { MultimediaMsgContainer } from './MultimediaMsgContainer';

// Replaces only readOneMessage and keeps the module's other exports, so the tests can answer and
// count the requests for new addresses.
vi.mock('../server/chatService/messages', async (load) => ({ ...(await load<object>()), readOneMessage: vi.fn() }));

/**
 * The file as the server describes it, with the new signature. The constant below is the same file
 * in the store's field names, with the old signature.
 */
const file = { id: 3, filename: 'film.mp4', content_type: 'video/mp4', url: 'https://s/film?X-Amz-Signature=new' };
const old = { id: 3, name: 'film.mp4', contentType: 'video/mp4', downloadUrl: 'https://s/film?X-Amz-Signature=old' };
const sent: unknown[][] = [];

beforeEach(() => {
  // Also clears the renewals remembered by refreshFileAddresses. Otherwise file 3 would count as
  // just renewed, and the second test would get the first test's result without a request.
  endSession();
  sent.length = 0;
  // Records each message to the host as its list of arguments, so the request is at index 1 of an
  // entry.
  KV.api = { ipc: { send: (...message: unknown[]) => sent.push(message) } } as never;
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setSessionId({ sessionId: 'token' }));
  const attachment = old as Attachment;
  // The search for the file's message needs both teamId and serverId: they become the room 5 and
  // the message 7 of the request.
  store.dispatch(
    addMessage({ id: '5_1_7', teamId: 5, serverId: 7, chatId: 'G5', attachment, attachments: [attachment] }),
  );
  vi.mocked(readOneMessage)
    .mockReset()
    .mockResolvedValue({ id: 7, room_id: 5, attachments: [file] } as never);
});

/**
 * Selects the attachment from the store, so the address patched into the message reaches the
 * player by a new render.
 */
function Video() {
  const attachment = useSelector(
    ({ messages }: ReturnType<typeof store.getState>) => messages.byId.get('5_1_7')?.attachments[0],
  );
  return <MultimediaMsgContainer {...attachment} id="5_1_7" fileId={3} />;
}

it('continues to play a video from a new address when the old address has expired', async () => {
  await pageForTest()(<Video />);
  const source = () => document.querySelector('video')?.getAttribute('src');
  await act(async () => document.querySelector('button')?.click());
  expect(source()).toBe(old.downloadUrl);
  // jsdom doesn't load media, so the failure of the old address has to be dispatched by hand.
  await act(async () => void document.querySelector('video')?.dispatchEvent(new Event('error')));
  await vi.waitFor(() => expect(source()).toBe(file.url));
  expect(document.querySelector('[role="alert"]')).toBeNull();
  // When the new address fails too, an error is shown instead of another retry.
  await act(async () => void document.querySelector('video')?.dispatchEvent(new Event('error')));
  await vi.waitFor(() => expect(document.querySelector('[role="alert"]')).not.toBeNull());
  // Two errors but one request: the second failure ends in the alert.
  expect(readOneMessage).toHaveBeenCalledTimes(1);
});

it('retries a download with a new address, without asking again where to save the file', async () => {
  downloadAttachment({ ...old, id: 7, fileId: 3 });
  await store.dispatch(downloadFromNewAddress('file 3'));
  // Compares the whole list, so a third request or another order would fail too.
  expect(sent.map(([, request]) => request)).toEqual([
    expect.objectContaining({ url: old.downloadUrl }),
    expect.objectContaining({ uuid: 'file 3', url: file.url, isAgain: true }),
  ]);
});
