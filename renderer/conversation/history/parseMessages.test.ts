// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { addChats } from '../../chats/lifecycle/chatUpdates';
import { failedMessagesActions } from '../../composer/send/failedMessagesActions';
import { pendingMessagesActions } from '../../composer/send/pendingMessagesActions';
import { KV } from '../../foundation/KV';
import { store } from '../../foundation/store/store';
import { aChat, aMessage } from '../../server/chatAdapters/testRecords';
import { legacyMessageRecord } from './legacyMessageRecord';
import { parseMessages } from './parseMessages';

const { dispatch, getState } = store;
/**
 * The test data shares this room. The message keys expected below join `teamId` and `created_at`,
 * so `entry(1000)` is shown as `5_1000`.
 */
const owner = { teamId: 5, chatId: 'G5', isGroupChat: true };
/**
 * The `created_at` field makes `parseMessages` treat an entry as the older format. Records from
 * `aMessage` lack it and skip the conversion. `fields` comes last, so a test can override any
 * default.
 */
const entry = (created_at: number, fields: object = {}) => ({
  id: created_at / 1000,
  created_at,
  user_id: 8,
  user_name: 'Ana Lima',
  teamId: 5,
  message: `At ${created_at}`,
  ...fields,
});
/**
 * A function, because the list must be read from the store again after each dispatch.
 */
const shown = () => getState().chats.byId.get('G5')?.messageIds;
/** Called when messages are saved in the local database. */
const kept = vi.fn();

beforeEach(() => {
  localStorage.clear();
  KV.chatHistoryWorker = { postMessage: kept } as unknown as Worker;
  // Forgets the calls of the previous test. `kept.mock.calls[0]` and `not.toHaveBeenCalled` depend
  // on this.
  kept.mockReset();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(addChats({ G5: aChat() }));
});

it('reads messages in the older format, and skips a message whose file is missing', () => {
  // An entry is skipped only with both of these values and no `attachment`.
  const missing = { message_sub_type: 'UFO', message_type: 'S' };
  dispatch(parseMessages({ ...owner, messages: [entry(1000), entry(2000, missing), entry(3000)] }));
  expect(shown()).toEqual(['5_1000', '5_3000']);
  expect(getState().chats.byId.get('G5')?.messageIdInView).toBe('5_3000');
  expect(getState().peopleData.peopleById.get(8)?.name).toBe('Ana Lima');
  expect(kept.mock.calls[0]?.[0]).toMatchObject({ type: 'HISTORY_SET_DATA', payload: { id: 'G5' } });

  // The keys already shown must be passed in, because the new list is built only from the page and
  // these keys. With `downside` left false, the page goes in front.
  dispatch(parseMessages({ ...owner, messages: [entry(500), entry(600)] }, true, shown()));
  expect(shown()).toEqual(['5_500', '5_600', '5_1000', '5_3000']);
  // When paging upwards, the message in view is the last one of the new page, which borders on the
  // messages shown before.
  expect(getState().chats.byId.get('G5')?.messageIdInView).toBe('5_600');
  expect(kept.mock.calls[1]?.[0]).toMatchObject({ type: 'HISTORY_SET_CACHEDATA', payload: { downside: false } });
});

it('when cached messages are shown, skips deleted ones and keeps newer versions that are already loaded', () => {
  const messages = [aMessage({ id: 'a', serverId: 1 }), aMessage({ id: 'b', serverId: 2, message: 'Old' })];
  dispatch({ type: 'ADD_MESSAGE', message: aMessage({ id: 'b', serverId: 2, message: 'New' }) });
  dispatch({ type: 'MESSAGE_PANEL_MESSAGE_GONE', roomId: 5, serverId: 1 });
  // The last argument is `replaceIds`. It returns before either database writer is reached, so the
  // worker gets no call.
  dispatch(parseMessages({ ...owner, messages }, false, ['pending_x'], false, '', true));
  expect(shown()).toEqual(['b', 'pending_x']);
  expect(getState().messages.byId.get('b')?.message).toBe('New');
  expect(kept).not.toHaveBeenCalled();
});

it('puts messages that are still being sent at the end, and removes failed ones that have arrived after all', () => {
  // The newest server message below is from 3100. Only pending messages after that time are added
  // to the list: `new` at 9000, but not `old` at 2000.
  for (const [id, createdAt] of [
    ['old', 2000],
    ['new', 9000],
  ] as const) {
    dispatch(pendingMessagesActions.pendingMsgsAppendMsg('G5', aMessage({ id, createdAt, isDelivered: null })));
  }
  // Each copy is compared with the server's `Same` from 3000. `arrived` is 2000 ms later, below
  // the limit of 3000, so it is removed. `lost` is 5000 ms later and stays. The other two stay
  // because of a different `userId` and a missing text.
  const copies = {
    arrived: { createdAt: 5000 },
    lost: { createdAt: 8000 },
    'said by somebody else': { createdAt: 5000, userId: 9 },
    'a file': { createdAt: 5000, message: '' },
  };
  for (const [id, fields] of Object.entries(copies)) {
    dispatch(
      failedMessagesActions.failedMsgsAppendMsg('G5', {
        msgObj: aMessage({ id, userId: 8, message: 'Same', ...fields }),
        funcArgs: { retryClientUuid: id, retryOptimisticId: id },
      }),
    );
  }
  // The second entry has no text either and is close in time to `a file`, which shows that two
  // empty texts don't count as a match.
  dispatch(parseMessages({ ...owner, messages: [entry(3000, { message: 'Same' }), entry(3100, { message: '' })] }));
  expect(shown()).toEqual(['5_3000', '5_3100', 'new']);
  // Messages that are still being sent must not be removed.
  expect(getState().pendingMessages.G5?.map(({ id }) => id)).toEqual(['old', 'new']);
  expect(getState().failedMessages.failedMessagesChats.G5?.map(({ msgObj }) => msgObj.id)).toEqual([
    'lost',
    'said by somebody else',
    'a file',
  ]);
});

it.each([
  [{ ack_type: 'T' }, { isImportant: true, isReadReceipt: false }],
  [{ ack_type: 'D' }, { isReadReceipt: true }],
  [{ msg_delivery_status: 'Seen' }, { isSeen: false, isDelivered: false }],
  [{ message_sub_type: 'UTP' }, { isSystemMsg: true }],
  [
    { mention_tags: [{ mention: 'ana', human_mention: 'Ana', id: 8 }] },
    { mentionTags: { ana: { mentionName: 'Ana' } } },
  ],
  [
    { reply: { created_at: 900, message: 'Hi', quoted_attachment: { id: 3, filename: 'a.png', preview_url2: '/b' } } },
    { repliedMsg: { id: null, createdAt: 900, attachment: { id: 3, name: 'a.png', previewUrl: '/b' } } },
  ],
])('converts %j from the older message format', (fields, expected) => {
  // `toMatchObject` compares only the fields listed in each case, so other fields of the record
  // may change freely.
  expect(legacyMessageRecord(entry(1000, fields), owner)).toMatchObject(expected);
});
