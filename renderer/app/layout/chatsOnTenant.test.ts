// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeAll, expect, it, vi } from 'vitest';
import { signInTo } from '../../../tenant/testing/tenantClient';
import { tenantForTests } from '../../../tenant/testing/tenantForTests';
import { selectRoomListFirstPageState } from '../../channels/channelsSelectors';
import { openMessengerDb } from '../../foundation/database/messengerDb';
import { loadPage, type TestPage } from './testPage';

/**
 * All tests use this one server and the one `page` below. They build on each other and must run in
 * this order.
 */
const tenant = tenantForTests();
const waitUntil = (check: () => unknown) => vi.waitFor(check, { interval: 20 });
/**
 * Without further arguments, Lena writes to Robin, the user who is signed in on the page.
 */
const write = (text: string, to: string | number = 'Robin Hale', from = 'Lena Fischer') =>
  tenant.control.sendMessage({ from, to, text });

/**
 * Chat ids consist of a letter and a number: `P` with the id of the person, `G` with the id of the
 * room.
 */
const LENA = 'P2';
const LAUNCH = 'G101';

/**
 * Reduces a page to the values that two pages must have in common. The rows become an object, so
 * their order doesn't count, while the order of the pinned and open chats and of the messages
 * does.
 */
function seenBy({ getState }: TestPage) {
  const { chats, messages, navigation, common } = getState();
  const rows = chats.byId
    .rows()
    .map(({ id, name, teamId, unreadCount, hasSelfMention, lastMsgId, lastMsgPreview }) => [
      id,
      { name, teamId, unreadCount, hasSelfMention, lastMsgId, lastMsgPreview },
    ]);
  // Only the selected chat contributes messages. Without a selected chat, the list is empty.
  const shown = chats.byId.get(navigation.selectedChatId)?.messageIds ?? [];
  return {
    pinned: chats.pinnedChatIds,
    open: chats.openChatIds,
    badge: common.unreadChatsCount,
    rows: Object.fromEntries(rows),
    messages: shown.map((key) => {
      // A key without a message gives an entry with undefined fields, so the gap shows up in the
      // comparison instead of throwing.
      const { serverId, message, isEdited, reactions } = messages.byId.get(key) ?? {};
      return { serverId, message, isEdited, reactions };
    }),
  };
}

async function keptHistories() {
  const db = await openMessengerDb(() => {});
  return [...(await db.getAll('chatHistoryStore')), ...(await db.getAll('peopleCacheStore'))];
}

/**
 * Replaced by the restart test, so the sign-out test runs on the restarted page.
 */
let page: TestPage;

/** Checks that the page shows the same as a newly loaded page. */
async function isAsGoodAsNew(): Promise<void> {
  const fresh = await loadPage();
  fresh.showHome();
  await waitUntil(() => expect(selectRoomListFirstPageState(fresh.getState())).toBe('read'));
  // Both pages must have the same chat open, because `seenBy` returns the messages of that chat
  // only.
  fresh.open(page.getState().navigation.selectedChatId);
  await waitUntil(() => expect(fresh.getState().chats.historyLoads).toEqual([]));
  // Waits until the page has removed stored rooms that no longer exist on the server.
  await waitUntil(() => expect(seenBy(page)).toEqual(seenBy(fresh)));
  fresh.close();
  // Two empty histories would also be equal, so the open chat must have at least four messages.
  expect(seenBy(page).messages.length).toBeGreaterThan(3);
}

beforeAll(async () => {
  page = await loadPage();
  const { host } = new URL(tenant.address);
  const [robin] = tenant.accounts;
  // The first account belongs to Robin Hale. The login must finish before the page loads its rooms
  // and connects.
  await page.dispatch(page.login(host, robin?.email ?? '', robin?.password ?? ''));
  page.showHome();
  await page.connect();
  await waitUntil(() => expect(selectRoomListFirstPageState(page.getState())).toBe('read'));
});

it('after the sign-in, the page has the user’s rooms and their members', () => {
  const { chats, peopleData, teamData } = page.getState();
  // `arrayContaining` accepts further open chats and any order, whereas the pinned list must match
  // exactly.
  expect(chats).toMatchObject({ pinnedChatIds: [LAUNCH], openChatIds: expect.arrayContaining([LENA, 'G103']) });
  expect(chats.byId.get(LENA)).toMatchObject({ name: 'Lena Fischer', unreadCount: 2, teamId: 102 });
  expect(peopleData.peopleById.get(2)).toMatchObject({ name: 'Lena Fischer', onlineState: '0_ONLINE' });
  expect(teamData.teamById.get(101)).toMatchObject({ name: 'product-launch', convSubType: 'CH' });
  expect(page.getState().common.unreadChatsCount).toBe(3);
});

it('marks an opened chat as read, on the page and on the server', async () => {
  page.open(LAUNCH);
  // Waits until the messages have loaded, because leaving the chat earlier would not mark it as read.
  await waitUntil(() =>
    expect(page.getState().chats.byId.get(LAUNCH)).toMatchObject({ isDirty: false, unreadCount: 0 }),
  );
  // Opening another chat is what leaves the first one, and leaving it reports it as read. Lena's
  // chat then stays open for the next test.
  page.open(LENA);
  // Waits until the server has marked the chat as read. Otherwise, the newly loaded page would show the old number of
  // unread messages.
  await waitUntil(() => expect(tenant.control.unreadCount({ of: 'Robin Hale', in: 'product-launch' })).toBe(0));
  await isAsGoodAsNew();
  // The number was 3 after the sign-in and falls to 1 once two chats have been opened.
  expect(page.getState().common.unreadChatsCount).toBe(1);
});

it('after a lost connection, the page shows the same as a newly loaded page', async () => {
  // Gives a function that sends requests as Lena. She creates the group with Robin, whose user id
  // is 1.
  const lena = await signInTo(tenant, tenant.accounts[1]);
  const room = (await lena('POST /api/v1/chat/rooms', { room_type: 'group', name: 'Short', member_user_ids: [1] }))
    .body;
  // The server announces a new group only when the group has a message, so the test writes one.
  write('Short and sweet', 'Short');
  const typo = write('Typo');
  const regretted = write('Regretted');
  // The page must have received these messages before the connection drops. Otherwise, the later
  // edit and deletion would concern messages it has never shown.
  await waitUntil(() => expect(seenBy(page).messages.at(-1)?.serverId).toBe(regretted.id));
  await waitUntil(() => expect(page.getState().chats.openChatIds).toContain(`G${room.id}`));

  // No `await` separates the following changes up to the deletion of the room, so the page's own
  // code gets no turn to reconnect between them. It has to catch up on an edit, a reaction, a
  // deletion and new messages.
  tenant.control.dropPushConnections();
  tenant.control.editMessage({ message: typo.id, text: 'No typo' });
  tenant.control.react({ from: 'Lena Fischer', message: typo.id, emoji: '👍' });
  tenant.control.deleteMessage({ message: regretted.id });
  write('Missed');
  write('Missed elsewhere', 'product-launch');
  // Noah writes to Robin directly, so the catch-up must also cover a sender who has not written in
  // this test before.
  write('Hello, I am new here', 'Robin Hale', 'Noah Lindqvist');
  await lena(`DELETE /api/v1/chat/rooms/${room.id}?for_all=true`);
  await waitUntil(() => expect(page.pusher.getConnectionState()).toBe('connected'));
  // This message can arrive while the page is still catching up, and must appear exactly once.
  write('Right after');
  await waitUntil(() => expect(page.getState().chats.byId.has(`G${room.id}`)).toBe(false));
  await isAsGoodAsNew();
  // Repeats the comparison with the other chat open, because "Missed elsewhere" is only compared
  // as a message there.
  page.open(LAUNCH);
  // The page reports the chat that it has left as read. Until the server knows this, a newly loaded page would show it
  // as unread.
  await waitUntil(() => expect(tenant.control.unreadCount({ of: 'Robin Hale', in: 'Lena Fischer' })).toBe(0));
  await isAsGoodAsNew();
});

it('after a server outage, the page shows the same as a newly loaded page', async () => {
  await tenant.control.goDown({ kind: 'refused' });
  // The control writes on the server directly, so this works while requests are refused. One
  // message goes to the open chat, the other to a closed one.
  write('Written while it was down', 'product-launch');
  write('Missed again');
  await tenant.control.comeBack();
  // The test doesn't call `connect`: the page has to notice by itself that the server is back.
  await isAsGoodAsNew();
});

it('shows the last chats immediately after a restart, before the server responds', async () => {
  const before = seenBy(page);
  page.close();
  // With the server down before the page loads, what it shows can only come from local storage.
  await tenant.control.goDown({ kind: 'refused' });
  page = await loadPage();
  page.showHome();
  // There is no `await` after `showHome`, so the rows must already be there at this moment.
  const { rows, open, pinned } = seenBy(page);
  expect([open, pinned]).toEqual([before.open, before.pinned]);
  expect(Object.keys(rows).sort()).toEqual(Object.keys(before.rows).sort());
  expect(page.getState().chats.byId.get(LENA)?.name).toBe('Lena Fischer');
  // Stored messages arrive later than the rows, so the test waits for them before it opens the
  // chat.
  await waitUntil(() => expect(page.getState().chats.byId.get(LAUNCH)?.messageIds.length).toBeGreaterThan(3));
  page.open(LAUNCH);
  const { messages } = seenBy(page);
  // The newest messages are perhaps not stored yet, but no message must be missing between the stored ones.
  const first = before.messages.findIndex(({ serverId }) => serverId === messages[0]?.serverId);
  // Compares a run of equal length from the first stored message on. If 7 messages are stored and
  // the first was at index 2, they must equal the old ones at 2 to 8; a gap would shift the rest
  // and fail.
  expect(messages).toEqual(before.messages.slice(first, first + messages.length));

  // Written during the outage, so the restarted page has to fetch it on top of its stored
  // messages.
  write('News');
  await tenant.control.comeBack();
  await page.connect();
  await isAsGoodAsNew();
});

it('deletes the user’s local data at sign-out, and ignores responses that arrive afterwards', async () => {
  const { dispatch, getState } = page;
  // The spy only records; the requests still go out.
  const requests = vi.spyOn(globalThis, 'fetch');
  for (const path of ['rooms', 'rooms/*', 'rooms/*/messages', 'rooms/*/members']) {
    // Delays up to nine responses per path by 300 ms, so that they arrive after the sign-out.
    tenant.control.answerNext({ path: `/api/v1/chat/${path}`, delayMs: 300, times: 9 });
  }
  // Something must be stored beforehand, or the final check for empty stores would prove nothing.
  expect(await keptHistories()).not.toEqual([]);
  page.open('G103');
  page.open(LENA);
  page.refreshChats();
  // Makes sure that requests are under way. The sign-out follows without an `await`, so none of
  // them has been handled yet.
  expect(requests.mock.calls.length).toBeGreaterThan(3);

  dispatch(page.logout());
  page.hideHome();
  // Simulates the sign-in page, which resets the store when it opens.
  dispatch({ type: 'navigation/resetStates' });
  const left = getState();
  // Waits for the delayed responses, including failed requests, and then 100 ms more for code that
  // handles them.
  await Promise.allSettled(requests.mock.results.map(({ value }) => value));
  await new Promise((resolve) => setTimeout(resolve, 100));
  // Compares identity, not content: a late response that changes the store would produce a new
  // state object.
  expect(getState()).toBe(left);
  expect(left.chats.byId.size + left.messages.byId.size + left.peopleData.peopleById.size).toBe(0);
  const written = JSON.stringify({ ...localStorage });
  for (const text of ['Lena Fischer', 'product-launch', 'Missed']) expect(written).not.toContain(text);
  // Polls, because the database is cleared asynchronously after the sign-out.
  await expect.poll(keptHistories).toEqual([]);
});
