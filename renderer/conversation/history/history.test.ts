// @vitest-environment jsdom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import '../../chats/joinRealtime';
import { addChats, setLoadedChatsDirty, updateChat } from '../../chats/lifecycle/chatUpdates';
import { unfinishedEdits } from '../../composer/edit/unfinishedEdits';
import { endSession, selectAccountKey } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { Table } from '../../foundation/store/Table';
import { openEditMessageModal } from '../../modals/editMessageModal';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { selectChatId } from '../../navigation/selectChatId';
import { announce } from '../../realtime/featureHooks';
import { markActivity } from '../../realtime/presence/activityTracker';
import * as userActivity from '../../realtime/presence/userActivity';
import { tarnisPusher } from '../../realtime/pusher/tarnisPusher';
import { TarnisRealtimeActions } from '../../realtime/TarnisRealtimeActions';
import type { Chat, Message } from '../../server/chatAdapters/records';
import { aChat, aMessage, messagePayload } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { isHistoryMissing } from '../list/NoMessages';
import { recordOf } from '../reading/roomReadState';
import { addMessages } from '../store/messageUpdates';
import { catchUpAfterLoss, catchUpOpenRoom } from './catchUpOpenRoom';
import { loadHistory, loadMoreHistoryDataAsync, refreshChatHistory } from './loadHistory';
import { mergeHistoryPage } from './mergeHistoryPage';

/**
 * These tests drive the real store against a simulated server: `room` lists the message IDs it
 * has, and a fake `listMessages` cuts pages out of that list. `arrive` changes the server and
 * reports it by a push event, while a direct change to `room` imitates something the client
 * missed. `meanwhile` runs inside a request, after its page has been chosen, so its events are
 * missing from that response. Most checks then compare `shown()`, the server IDs in the chat, with
 * the expected part of `room`.
 */
const { dispatch, getState } = store;
/**
 * Both ends are included: `upTo(120, 71)` gives 71 to 120, which is 50 IDs, exactly one page at
 * the default limit.
 */
const upTo = (count: number, from = 1) => Array.from({ length: count - from + 1 }, (_, index) => from + index);

/** IDs of the messages that the simulated server has. */
let room: number[];
/** Called before each response with messages. Tests use it to let something happen during the request. */
let meanwhile: () => unknown;

/**
 * The creation time follows from the ID, so message 120 of room 5 gets the key `5_120000_120`. The
 * tests write such keys out by hand, so the factor 1000 must not change. Without a `client_uuid`,
 * a message can't be taken for the server's copy of a pending one.
 */
const payloadOf = (id: number) => messagePayload({ id, client_uuid: null, body: `Text ${id}`, created_at: id * 1000 });
const chat = () => getState().chats.byId.get('G5') as Chat;
/**
 * Falls back to the key if a message has no server ID or no record in the store. Such an entry
 * then appears as a string between the numbers and makes a comparison with IDs fail instead of
 * disappearing unnoticed.
 */
const shown = () => chat().messageIds.map((key) => getState().messages.byId.get(key)?.serverId ?? key);
/**
 * Adds the message to the server as well as reporting it, so that later pages contain it too. IDs
 * must arrive in ascending order, because the fake server takes the end of `room` as the newest
 * messages.
 */
const arrive = (id: number) => {
  room.push(id);
  dispatch(TarnisRealtimeActions.messageCreated({ roomId: 5, message: payloadOf(id) }));
};
const openChat = () => dispatch(loadHistory({ chatId: 'G5', place: 'newest' }));

// The store and `localStorage` outlive a single test, so the old session is ended before the new
// one is set up. The chat must be added before it is selected. Its `lastMsgId` matches the newest
// message in `room`, 120.
beforeEach(() => {
  localStorage.clear();
  room = upTo(120);
  meanwhile = () => {};
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(addChats({ G5: aChat({ lastMsgId: '5_120000_120' }) }));
  dispatch(navigationSliceActions.selectChat('G5'));
  // Without options this returns 71 to 120. With `beforeId` 71 it returns 21 to 70, and with 21
  // only 1 to 20 and `hasMore` false. `aroundId` 30 finds index 30, adds 25 and returns the last
  // 50 of the first 55 messages, 6 to 55; it needs a later message in `room`. With `afterId` the
  // page starts directly after that ID, and `hasMore` is undefined, so the client gets no hint
  // whether newer messages remain.
  vi.spyOn(chatService, 'listMessages').mockImplementation(async (_token, _room, options = {}) => {
    const { beforeId, afterId, aroundId, limit = 50 } = options;
    const end = aroundId ? room.findIndex((id) => id > Number(aroundId)) + limit / 2 : room.length;
    const older = beforeId ? room.filter((id) => id < Number(beforeId)) : room.slice(0, end);
    const ids = afterId ? room.filter((id) => id > Number(afterId)).slice(0, limit) : older.slice(-limit);
    const hasMore = afterId ? undefined : older.length > limit;
    // Must stay after the selection of `ids`. The response is then a snapshot from before the
    // events that `meanwhile` dispatches, and the client has to reconcile the two.
    meanwhile();
    return { messages: ids.map(payloadOf), hasMore } as never;
  });
});

describe('mergeHistoryPage', () => {
  // The values decide each case below: `a` lies within the range of the page but isn't part of it,
  // `pending` shares its `clientUuid` with `c`, the time of `failed` is between those of `b` and
  // `c`, and `old` and `new` lie outside the range on either side.
  const records: Record<string, Partial<Message>> = {
    a: { serverId: 10 },
    pending: { serverId: null, clientUuid: 'u1', messageStatus: 'sending' },
    failed: { serverId: null, isSendFailed: true, createdAt: 1500 },
    b: { serverId: 11, createdAt: 1000 },
    c: { serverId: 12, clientUuid: 'u1', createdAt: 2000 },
    old: { serverId: 3 },
    new: { serverId: 20 },
  };
  const record = (id: string) => aMessage({ clientUuid: null, ...records[id], id });
  const stored = Table.of(Object.fromEntries(Object.keys(records).map((id) => [id, record(id)])));

  // In the first case, `a` goes because the server no longer lists it, `pending` gives way to `c`,
  // and `failed` is placed by its time, 1500, between 1000 and 2000. In the second, the IDs 3 and
  // 20 lie outside 10 to 12 and stay because both sides are kept. In the third, neither side is
  // kept, so only the page remains.
  it.each([
    [
      'replaces older messages, and keeps failed and newer ones',
      ['a', 'pending', 'failed'],
      { older: false, newer: true },
      ['b', 'failed', 'c'],
    ],
    [
      'is inserted between older and newer messages',
      ['old', 'a', 'pending', 'new'],
      { older: true, newer: true },
      ['old', 'b', 'c', 'new'],
    ],
    ['replaces all messages after a jump', ['old', 'new'], { older: false, newer: false }, ['b', 'c']],
  ])('a newly loaded page of messages %s', (_name, keys, kept, order) => {
    // `from` is lower than the first message of the page, 11. That way the range covers ID 10, and
    // the absence of `a` from the page means that it was deleted.
    const page = { messages: [record('b'), record('c')], from: 10, to: 12 };
    expect(mergeHistoryPage(keys, page, stored, kept)).toEqual(order);
  });
});

describe('the history of a chat', () => {
  it('loads older messages up to the first message of the chat', async () => {
    await openChat();
    expect(chat()).toMatchObject({ isTopScroll: true, isBottomScroll: false, isDirty: false });
    expect(shown()).toEqual(upTo(120, 71));
    await dispatch(loadMoreHistoryDataAsync());
    // The chat showed 71 to 120 before. The older page is 21 to 70, so the view is anchored at 70,
    // directly above the former first message.
    expect(chat().messageIdInView).toBe('5_70000_70');
    // Only 20 messages are older than 21. That is less than the limit, so the server reports
    // `hasMore` false, and this ends the scrolling to older messages.
    await dispatch(loadMoreHistoryDataAsync());
    expect(shown()).toEqual(upTo(120));
    expect(chat().isTopScroll).toBe(false);
  });

  it('loads the newest messages only once for simultaneous calls, and once more after a connection loss', async () => {
    // `splice(0)` returns the recorded calls and empties the list at the same time, so each count
    // covers only the requests of its own group.
    const askedIn = async (...wants: Promise<unknown>[]) => {
      await Promise.all(wants);
      return vi.mocked(chatService.listMessages).mock.calls.splice(0).length;
    };
    expect(await askedIn(openChat(), openChat(), openChat())).toBe(1);
    const catchUp = () => dispatch(catchUpAfterLoss(false));
    // The three catch-ups share one request with each other but not with the load that is already
    // running, because that one began before the connection loss and its response may lack missed
    // messages.
    expect(await askedIn(openChat(), catchUp(), catchUp(), catchUp())).toBe(2);
  });

  it('does not try to load a chat again if the user has no access to it', async () => {
    vi.useFakeTimers();
    vi.mocked(chatService.listMessages).mockRejectedValue({ error: { code: 'forbidden' }, status: 403 });
    await openChat();
    // Ten minutes of fake time would trigger a retry that was scheduled after the refusal. The
    // refusal applies to each request, so a retry would show up as a second call.
    await vi.advanceTimersByTimeAsync(600_000);
    vi.useRealTimers();
    expect(chatService.listMessages).toHaveBeenCalledOnce();
  });

  it('after a jump to an old message, the user can scroll to all newer ones, even to those that arrive during the loading', async () => {
    await openChat();
    await dispatch(loadHistory({ chatId: 'G5', place: 'around', aroundServerId: 30 }));
    expect(chat()).toMatchObject({ isTopScroll: true, isBottomScroll: true, messageIdInView: '5_30000_30' });
    // Adds 121, 122 and 123, one per request. `room.length + 1` is the next free ID only because
    // this room has no gaps. The limit is needed so that the loop below can reach the end.
    meanwhile = () => room.length < 123 && arrive(room.length + 1);
    while (chat().isBottomScroll) await dispatch(loadMoreHistoryDataAsync(true));
    expect(shown()).toEqual(room.slice(room.indexOf(shown()[0] as number)));
    expect(room).toHaveLength(123);
    // The store may hold no records besides those in the list, so messages that a jump or a new
    // page removes from the chat have to leave the store too.
    expect(getState().messages.byId.size).toBe(shown().length);
  });

  it('no messages are missing if new ones arrive while the user jumps to an old message', async () => {
    vi.spyOn(tarnisPusher, 'getSocketId').mockReturnValue('1.1');
    await openChat();
    let respond = (_page: object) => {};
    // This promise is resolved by hand, which lets the response with the newest messages arrive
    // after the jump has finished. `mockReturnValueOnce` applies it to the first request only; the
    // jump gets its page from the usual fake server.
    const page = new Promise<object>((resolve) => {
      respond = resolve;
    });
    vi.mocked(chatService.listMessages).mockReturnValueOnce(page as never);
    const opening = openChat();
    arrive(121);
    await dispatch(loadHistory({ chatId: 'G5', place: 'around', aroundServerId: 30 }));
    arrive(122);
    // The late page ends at 120 and knows neither 121, which arrived before the jump, nor 122,
    // which arrived after it. Both must still follow 120 without a gap, whatever the first message
    // shown is.
    respond({ messages: upTo(120, 71).map(payloadOf), hasMore: true });
    await opening;
    await vi.waitFor(() => expect(shown()).toEqual(upTo(122, Number(shown()[0]))));
  });

  it('moves an unfinished edit into the composer if the message was deleted during a connection loss', async () => {
    await openChat();
    const edited = chat().messageIds.find((key) => getState().messages.byId.get(key)?.serverId === 110) as string;
    dispatch(openEditMessageModal({ ...(getState().messages.byId.get(edited) as Message), chatId: 'G5' }));
    unfinishedEdits.keep(selectAccountKey(getState()) as string, edited, { before: 'Text 110', html: 'half a tho' });
    // No event reports this deletion. The client can learn of it only because 110 is absent from
    // the page that the catch-up loads. The text typed so far, `half a tho`, must then move to the
    // chat's `messageBody`, and the edit dialog must close.
    room = room.filter((id) => id !== 110);
    await dispatch(catchUpAfterLoss(false));
    expect(shown()).not.toContain(110);
    expect([chat().messageBody, getState().modals.editMessageModal.editMessageData]).toEqual(['half a tho', null]);
  });

  it.each([
    ['is being sent', 'pending_a'],
    ['was deleted', undefined],
  ])(
    'after a jump to an old message, newer messages can still be loaded if the last message of the chat %s',
    async (_name, lastMsgId) => {
      await openChat();
      dispatch(updateChat({ id: 'G5', lastMsgId }));
      // The pages are 6 to 55 and 56 to 105, so both end before 120. Neither `pending_a` nor a
      // missing `lastMsgId` gives a server ID with which the end of a page could be compared, yet
      // the chat must not take such a page for the newest one.
      for (const aroundServerId of [30, 80]) {
        await dispatch(loadHistory({ chatId: 'G5', place: 'around', aroundServerId }));
        expect(chat().isBottomScroll).toBe(true);
      }
    },
  );

  it('no messages are missing after the user has jumped to an old message, sent a new one and returned to the newest page', async () => {
    await openChat();
    await dispatch(loadHistory({ chatId: 'G5', place: 'around', aroundServerId: 30 }));
    const stretch = shown();
    const copy = { id: 'pending_a', clientUuid: 'a', serverId: null, messageStatus: 'sending', userId: 7 } as const;
    dispatch(addMessages({ pending_a: aMessage(copy) }));
    dispatch(updateChat({ id: 'G5', messageIds: [...chat().messageIds, 'pending_a'] }));
    room.push(121);
    // The event carries the `client_uuid` of the pending copy and the ID of the signed-in user, so
    // it replaces the copy instead of adding a second message. The chat then shows 6 to 55 and
    // directly after them 121, with 56 to 120 missing in between.
    const message = { ...payloadOf(121), client_uuid: 'a', user_id: 7 };
    dispatch(TarnisRealtimeActions.messageCreated({ roomId: 5, message }));
    expect(shown()).toEqual([...stretch, 121]);
    vi.mocked(chatService.listMessages).mockClear();
    await dispatch(refreshChatHistory());
    // The newest page, 72 to 121, doesn't touch the old stretch, which ends at 55. The stretch
    // must therefore be dropped, since keeping it would hide the gap from 56 to 71.
    expect(shown()).toEqual(upTo(121, 72));
    expect(chatService.listMessages).toHaveBeenCalledOnce();
  });

  it('when loading a chat fails, tries again, and leaves messages that arrive in the meantime unread', async () => {
    vi.useFakeTimers();
    await openChat();
    vi.mocked(chatService.listMessages).mockRejectedValueOnce({ error: 'Too busy', status: 503 });
    await openChat();
    // The push event arrives between the failed load and the retry. The message is shown at once
    // but counts as unread. Within the next two seconds of fake time the retry succeeds, which
    // resets `isDirty` and the error.
    arrive(121);
    expect([shown().at(-1), chat().unreadCount]).toEqual([121, 1]);
    await vi.advanceTimersByTimeAsync(2000);
    expect([shown().at(-1), chat().isDirty, chat().historyLoadError]).toEqual([121, false, null]);
    vi.useRealTimers();
  });

  it('no messages are missing if the user jumps to another message while older ones are loading', async () => {
    await openChat();
    const older = dispatch(loadMoreHistoryDataAsync());
    // The page around 20 is 1 to 45, and the older page under way is 21 to 70. The check allows
    // the late page to be merged or dropped, but the result must begin at 1 and have no gap.
    await Promise.all([dispatch(loadHistory({ chatId: 'G5', place: 'around', aroundServerId: 20 })), older]);
    expect(shown()).toEqual(upTo(shown().at(-1) as number));
  });

  it('requests no older messages if the chat shows only unsent ones', async () => {
    const failed = aMessage({ id: 'pending_a', serverId: null, isSendFailed: true });
    dispatch(addMessages({ pending_a: failed }));
    dispatch(updateChat({ id: 'G5', messageIds: ['pending_a'] }));
    // The only message has no server ID, so there is nothing that could be sent as `beforeId`.
    await dispatch(loadMoreHistoryDataAsync());
    expect(chatService.listMessages).not.toHaveBeenCalled();
  });

  it('the history of a chat that could not be loaded still counts as missing when the user has written a message', async () => {
    vi.spyOn(chatService, 'listMessages').mockRejectedValueOnce({ error: { code: 'busy', message: 'Too busy' } });
    await openChat();
    dispatch(addMessages({ pending_a: aMessage({ id: 'pending_a', serverId: null }) }));
    dispatch(updateChat({ id: 'G5', messageIds: ['pending_a'] }));
    expect(isHistoryMissing(getState(), 'G5')).toBe(true);
    await openChat();
    expect(isHistoryMissing(getState(), 'G5')).toBe(false);
  });

  it('when loading fails, keeps the messages that were already loaded and stores the error', async () => {
    await openChat();
    // Rejects all further requests, not just one, so that an automatic retry can't clear the error
    // before it is checked. The lists of running loads must be empty even after a failure, or the
    // chat would seem to be loading forever.
    vi.spyOn(chatService, 'listMessages').mockRejectedValue({ error: { code: 'busy', message: 'Too busy' } });
    await openChat();
    expect(chat().historyLoadError).toBe('Too busy');
    expect(shown()).toHaveLength(50);
    expect(getState().chats).toMatchObject({ historyLoads: [], shownHistoryLoads: [] });
  });

  it('ignores messages that arrive after the sign-out', async () => {
    const reading = openChat();
    dispatch(TarnisRealtimeActions.teardown());
    const left = getState();
    await reading;
    // Compares the identity of the state, not its contents. A late response must not cause a
    // single change in the store after the teardown.
    expect(getState()).toBe(left);
  });
});

it('when the last message of a chat is deleted, the chat list shows the previous one', async () => {
  await openChat();
  // Message 118 isn't the last one, so its deletion leaves the chat list alone. Only the deletion
  // of 120 makes 119 the last message, with its text as the preview.
  dispatch(TarnisRealtimeActions.messageDeleted({ roomId: 5, id: 118 }));
  expect(chat().lastMsgId).toBe('5_120000_120');
  dispatch(TarnisRealtimeActions.messageDeleted({ roomId: 5, id: 120 }));
  expect(chat()).toMatchObject({ lastMsgId: '5_119000_119', lastMsgPreview: 'Text 119' });
});

it('the chat list shows the right message when two messages arrive during loading and one of them is deleted', async () => {
  vi.spyOn(tarnisPusher, 'getSocketId').mockReturnValue('1.1');
  meanwhile = () => {
    for (const id of [121, 122]) arrive(id);
    // `room.pop()` removes 122 from the server and also supplies the ID for the event. The
    // response still ends at 120, so 121 is known only from its event.
    dispatch(TarnisRealtimeActions.messageDeleted({ roomId: 5, id: room.pop() }));
  };
  await openChat();
  expect([chat().lastMsgPreview, shown().at(-1)]).toEqual(['Text 121', 121]);
});

describe('loading an open chat again', () => {
  // Runs after the setup at the top, so each test in this group starts with two loaded pages, 21
  // to 120.
  beforeEach(async () => {
    await openChat();
    await dispatch(loadMoreHistoryDataAsync());
  });

  it('after a connection loss, adds missed messages and removes deleted ones, also in older pages', async () => {
    // 119 was deleted from the newest page and 30 from the older one, so a reload of the newest
    // page alone would leave 30 in the chat.
    room = [...upTo(120).filter((id) => id !== 30 && id !== 119), 121, 122];
    await dispatch(catchUpOpenRoom());
    expect(shown()).toEqual(room.filter((id) => id > 20));
    room.pop();
    meanwhile = () => arrive(123);
    await dispatch(catchUpOpenRoom());
    expect(shown().slice(-2)).toEqual([121, 123]);
    expect(getState().messages.byId.size).toBe(shown().length);
  });

  it('scrolls to the "new messages" line above missed messages, but not above those that arrived while the user was watching', async () => {
    arrive(121);
    await dispatch(catchUpOpenRoom());
    expect(chat().newMessagesLineId).toBeFalsy();
    // Added to the server without an event, so these two count as missed, unlike 121. The line
    // therefore belongs above 122.
    room.push(122, 123);
    // `isDirty` is set after a failed attempt to load the chat. The "new messages" line must appear even then.
    dispatch(updateChat({ id: 'G5', isDirty: true }));
    await dispatch(catchUpOpenRoom());
    expect(chat()).toMatchObject({ newMessagesLineId: '5_122000_122', landOnAnchorPending: true });
  });

  it('shows the "new messages" line above the first missed message even if they are loaded in several pages', async () => {
    // Messages were seen up to 120. The next page is 121 to 170, and the catch-up then brings the
    // rest up to 200. The line must stay above 121 and not move to the start of the later page.
    recordOf('5').seenServerId = 120;
    room = upTo(200);
    dispatch(updateChat({ id: 'G5', isBottomScroll: true }));
    await dispatch(loadMoreHistoryDataAsync(true));
    await dispatch(catchUpOpenRoom());
    expect(chat().newMessagesLineId).toBe('5_121000_121');
  });

  it('does not scroll back to messages that arrived before the connection loss while the user was reading without the mouse', async () => {
    // The recorded read position is behind the messages that were already loaded, which go up to
    // 120. The line must nevertheless appear above 121, the first missed message, and not above
    // 111.
    recordOf('5').seenServerId = 110;
    markActivity();
    vi.spyOn(userActivity, 'isUserPresent').mockReturnValue(false);
    room.push(121);
    await dispatch(catchUpOpenRoom());
    expect(chat().newMessagesLineId).toBe('5_121000_121');
  });

  it('keeps an edit and a deletion that push events report while the messages are being loaded', async () => {
    // The events don't change `room`, so the response still contains the old text of 118 and the
    // deleted 119. What the events report must win over the response. The fake clock is moved on
    // so that timers set during the loading can't hold it up.
    meanwhile = () => {
      dispatch(TarnisRealtimeActions.messageUpdated({ roomId: 5, id: 118, body: 'Edited' }));
      dispatch(TarnisRealtimeActions.messageDeleted({ roomId: 5, id: 119 }));
    };
    vi.useFakeTimers();
    const reading = dispatch(catchUpOpenRoom());
    await vi.advanceTimersByTimeAsync(20_000);
    await reading;
    vi.useRealTimers();
    expect(shown().slice(-2)).toEqual([118, 120]);
    expect(getState().messages.byId.get('5_118000_118')?.message).toBe('Edited');
  });

  // The loaded messages end at 120. With 130 on the server, the missed ones fit into one page;
  // with 250 they don't. Until the second attempt succeeds, the new messages stand directly after
  // 120 despite the gap. Afterwards the list must be an unbroken end of `room`, however many
  // messages it keeps.
  it.each([130, 250])(
    'after a connection loss, shows new messages even if the missed ones can only be loaded later (%s messages on the server)',
    async (count) => {
      vi.spyOn(chatService, 'listMessages').mockRejectedValueOnce({ error: 'Too busy', status: 429 });
      room = upTo(count);
      await expect(dispatch(catchUpAfterLoss(true))).rejects.toMatchObject({ status: 429 });
      arrive(count + 1);
      const copy = { id: 'pending_a', clientUuid: 'a', serverId: null, messageStatus: 'sending', userId: 7 } as const;
      dispatch(addMessages({ pending_a: aMessage(copy) }));
      dispatch(updateChat({ id: 'G5', messageIds: [...chat().messageIds, 'pending_a'] }));
      room.push(count + 2);
      const message = { ...payloadOf(count + 2), client_uuid: 'a', user_id: 7 };
      dispatch(TarnisRealtimeActions.messageCreated({ roomId: 5, message }));
      expect(shown().slice(-3)).toEqual([120, count + 1, count + 2]);
      await dispatch(catchUpAfterLoss(true));
      expect(shown()).toEqual(room.slice(-shown().length));
      expect(chat()).toMatchObject({ isBottomScroll: false, isDirty: false });
    },
  );

  it.each<[string, () => unknown]>([
    [
      'was deleted before the chat was loaded again',
      () => {
        arrive(121);
        room.pop();
        dispatch(TarnisRealtimeActions.messageDeleted({ roomId: 5, id: 121 }));
      },
    ],
    [
      'was deleted without an event while another one is being sent',
      () => {
        arrive(121);
        room.pop();
        dispatch(updateChat({ id: 'G5', lastMsgId: 'pending_a' }));
      },
    ],
    [
      'arrived before the response while another one is being sent',
      () => {
        meanwhile = () => {
          // Resets itself first, so that only the first request adds message 121 and later ones
          // run undisturbed.
          meanwhile = () => {};
          arrive(121);
          dispatch(updateChat({ id: 'G5', lastMsgId: 'pending_a' }));
        };
      },
    ],
  ])('if a new message %s, the chat also shows all messages after it', async (_name, write) => {
    dispatch(updateChat({ id: 'G5', isDirty: true }));
    write();
    await dispatch(catchUpOpenRoom());
    // These are 60 messages, more than a page, so the second catch-up must bridge them with the
    // earlier ones although the chat's newest known message may be gone. The comparison is with
    // the whole room, so 1 to 20, which weren't loaded at the start, are expected too.
    for (const id of upTo(181, 122)) arrive(id);
    await dispatch(catchUpOpenRoom());
    expect(shown()).toEqual(room);
  });

  it('if more than a page of messages was missed, shows a hint and loads them when the user scrolls down', async () => {
    vi.spyOn(chatService, 'listMessages').mockRejectedValueOnce(new Error('no network'));
    room = upTo(200);
    await expect(dispatch(catchUpAfterLoss(true))).rejects.toThrow('no network');
    arrive(201);
    await dispatch(catchUpAfterLoss(true));
    // Message 201 is taken out of the list again, because 121 to 200 are more than a page and
    // would be missing before it. Scrolling down then loads everything from 121 on in order.
    expect(shown()).toEqual(upTo(120, 21));
    expect(chat()).toMatchObject({ isBottomScroll: true, isShowNewMessageText: true });
    while (chat().isBottomScroll) await dispatch(loadMoreHistoryDataAsync(true));
    expect(shown()).toEqual(upTo(201, 21));
  });
});

describe('a chat with many loaded pages', () => {
  const textOf = (id: number) => getState().messages.byId.get(`5_${id}000_${id}`)?.message;
  let edited: Record<number, string>;

  beforeEach(async () => {
    edited = {};
    room = upTo(250);
    // Unlike the fake server above, this one handles only `beforeId`. Without it, `Number` gives
    // NaN and the limit becomes infinity, so the newest page is returned. Texts are read before
    // `meanwhile` runs, so an edit made there appears only in the next response. The short delay
    // keeps a request open long enough for other actions to overlap with it.
    vi.mocked(chatService.listMessages).mockImplementation(async (_token, _room, { beforeId, limit = 50 } = {}) => {
      const older = room.filter((id) => id < (Number(beforeId) || Number.POSITIVE_INFINITY));
      const page = older.slice(-limit).map((id) => ({ ...payloadOf(id), body: edited[id] ?? `Text ${id}` }));
      meanwhile();
      await new Promise((resolve) => setTimeout(resolve, 1));
      return { messages: page, hasMore: older.length > limit } as never;
    });
    await openChat();
    // Four pages of 50 are loaded, which leaves 51 to 250 in the chat and 1 to 50 on the server.
    while (shown().length < 200) await dispatch(loadMoreHistoryDataAsync());
  });

  it.each([
    ['the chat again', ['G5']],
    ['another chat and then this one', ['G6', 'G5']],
  ])('no messages are missing if the user clicks %s while the messages are loading', async (_name, clicked) => {
    dispatch(addChats({ G6: aChat({ id: 'G6', teamId: 6 }) }));
    dispatch(setLoadedChatsDirty());
    room = upTo(251);
    const asked: number[] = [];
    const respond = vi.mocked(chatService.listMessages).getMockImplementation() as typeof chatService.listMessages;
    vi.mocked(chatService.listMessages).mockImplementation(async (token, roomId, options = {}) => {
      asked.push(Number(options.beforeId));
      // The first request triggers the clicks, so the user's own load starts while the catch-up is
      // reading page after page. With 251 messages the pages begin at 202, 152, 102 and 52, which
      // makes `beforeId` 52 the request that still has to reach the old first message, 51.
      if (asked.length === 1) for (const id of clicked) dispatch(selectChatId(id));
      // Delays this page of older messages. The newest page, which was requested by the user's click, must arrive
      // first.
      else if (options.beforeId === 52) await new Promise((resolve) => setTimeout(resolve, 30));
      else if (!options.beforeId) await vi.waitFor(() => expect(asked).toContain(52), { interval: 1 });
      return respond(token, roomId, options);
    });
    await dispatch(catchUpOpenRoom());
    // The loads that the clicks started aren't awaited by the catch-up, so the list is compared
    // only when no load is left.
    await vi.waitFor(() => expect(getState().chats.historyLoads).toEqual([]));
    expect(shown()).toEqual(upTo(251).slice(-shown().length));
  });

  it('updates the messages that are already loaded, even if more than a page of new ones was missed', async () => {
    edited = { 60: 'Edited' };
    room = upTo(400).filter((id) => id !== 61);
    await dispatch(catchUpAfterLoss(true));
    // The 150 missed messages aren't shown yet, but the loaded pages are read again. As 61 is
    // gone, the oldest page of 50 reaches one message further back, from 100 down to 50 instead of
    // 51.
    expect(shown()).toEqual(upTo(250, 50).filter((id) => id !== 61));
    expect([textOf(60), textOf(61)]).toEqual(['Edited', undefined]);
    expect(chat()).toMatchObject({ isBottomScroll: true, isShowNewMessageText: true });
  });

  it.each([
    ['edited', TarnisRealtimeActions.messageUpdated({ roomId: 5, id: 30, body: 'New' })],
    [
      'answered in a thread',
      announce('threadReplied', { chatId: 'G5', roomId: 5, message: { parent_message_id: 30 }, isSelf: false }),
    ],
  ])('loads a page again if one of its messages was %s during the request', async (_name, event) => {
    edited = { 30: 'Old' };
    // The page with message 30 was already cut with the text `Old` when the event arrives. Only a
    // second request can return `New`, and it may finish after the first load, which is why the
    // check waits.
    meanwhile = () => {
      meanwhile = () => {};
      edited = { 30: 'New' };
      dispatch(event);
    };
    await dispatch(loadMoreHistoryDataAsync());
    await vi.waitFor(() => expect(textOf(30)).toBe('New'));
  });

  it('an error about the newest messages stays visible when only older messages have been loaded', async () => {
    dispatch(setLoadedChatsDirty());
    vi.spyOn(chatService, 'listMessages').mockRejectedValueOnce({ error: { code: 'busy', message: 'Too busy' } });
    await openChat();
    await dispatch(loadMoreHistoryDataAsync());
    // The older page, 1 to 50, loads without trouble, but that says nothing about the newest
    // messages. Only a successful load of the newest page may clear the error.
    expect(shown()).toEqual(upTo(250));
    expect(chat().historyLoadError).toBe('Too busy');
    await openChat();
    expect(chat().historyLoadError).toBeNull();
  });
});

it('if the server has no endpoint for message lists, loads the messages together with their room', async () => {
  const listMessages = vi.spyOn(chatService, 'listMessages');
  const response = { room: { messages: upTo(120, 71).map(payloadOf) } };
  const showRoom = vi.spyOn(chatService, 'showRoom').mockResolvedValue(response);
  // Both 404 responses in this test look alike except for the code. `room_not_found` shows that
  // the endpoint exists, so the room isn't requested instead. The plain `Not Found` further down
  // means that the endpoint is missing.
  listMessages.mockRejectedValueOnce({ error: { code: 'room_not_found' }, status: 404 });
  await openChat();
  expect(showRoom).not.toHaveBeenCalled();
  // Some proxies return HTML instead of JSON, so the client gets `undefined`. The messages are then loaded together
  // with their room.
  listMessages.mockResolvedValueOnce(undefined);
  await openChat();
  expect([shown(), showRoom.mock.calls.length]).toEqual([upTo(120, 71), 1]);
  showRoom.mockClear();
  listMessages.mockClear();
  listMessages.mockRejectedValueOnce({ error: 'Not Found', status: 404 });
  for (let times = 0; times < 3; times += 1) await openChat();
  // The missing endpoint is remembered: only the first of three loads asks for the list, and all
  // three use the room. The earlier `undefined` response wasn't remembered, otherwise the list
  // wouldn't have been requested here at all.
  expect([listMessages.mock.calls.length, showRoom.mock.calls.length]).toEqual([1, 3]);
  expect(shown()).toEqual(upTo(120, 71));
});
