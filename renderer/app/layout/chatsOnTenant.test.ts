// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeAll, expect, it, vi } from 'vitest';
import { signInTo } from '../../../tenant/testing/tenantClient';
import { tenantForTests } from '../../../tenant/testing/tenantForTests';
import { openMessengerDb } from '../../foundation/database/messengerDb';
import { loadPage, type TestPage } from './testPage';

const tenant = tenantForTests();
const waitUntil = (check: () => unknown) => vi.waitFor(check, { interval: 20 });
const write = (text: string, to: string | number = 'Robin Hale', from = 'Lena Fischer') =>
  tenant.control.sendMessage({ from, to, text });

const LENA = 'P2';
const LAUNCH = 'G101';

/** What a person sees of their chats, in the list and in the one that is open. */
function seenBy({ getState }: TestPage) {
  const { chats, messages, navigation, common } = getState();
  const rows = chats.byId
    .rows()
    .map(({ id, name, teamId, unreadCount, hasSelfMention, lastMsgId, lastMsgPreview }) => [
      id,
      { name, teamId, unreadCount, hasSelfMention, lastMsgId, lastMsgPreview },
    ]);
  const shown = chats.byId.get(navigation.selectedChatId)?.messageIds ?? [];
  return {
    pinned: chats.pinnedChatIds,
    open: chats.openChatIds,
    badge: common.unreadChatsCount,
    rows: Object.fromEntries(rows),
    messages: shown.map((key) => {
      const { serverId, message, isEdited, reactions } = messages.byId.get(key) ?? {};
      return { serverId, message, isEdited, reactions };
    }),
  };
}

async function keptHistories() {
  const db = await openMessengerDb(() => {});
  return [...(await db.getAll('chatHistoryStore')), ...(await db.getAll('peopleCacheStore'))];
}

let page: TestPage;

/** The page has come to show what one shows that opens now. */
async function isAsGoodAsNew(): Promise<void> {
  const fresh = await loadPage();
  fresh.showHome();
  await waitUntil(() => expect(fresh.getState().channels.roomList.firstPageRead).toBe(true));
  fresh.open(page.getState().navigation.selectedChatId);
  await waitUntil(() => expect(fresh.getState().chats.historyLoads).toEqual([]));
  // The page may still be finding out which of the rooms kept on this machine have gone.
  await waitUntil(() => expect(seenBy(page)).toEqual(seenBy(fresh)));
  fresh.close();
  expect(seenBy(page).messages.length).toBeGreaterThan(3);
}

beforeAll(async () => {
  page = await loadPage();
  const { host } = new URL(tenant.address);
  const [robin] = tenant.accounts;
  await page.dispatch(page.login(host, robin?.email ?? '', robin?.password ?? ''));
  page.showHome();
  await page.connect();
  await waitUntil(() => expect(page.getState().channels.roomList.firstPageRead).toBe(true));
});

it('holds the person’s rooms after the sign-in, with their people', () => {
  const { chats, peopleData, teamData } = page.getState();
  expect(chats).toMatchObject({ pinnedChatIds: [LAUNCH], openChatIds: expect.arrayContaining([LENA, 'G103']) });
  expect(chats.byId.get(LENA)).toMatchObject({ name: 'Lena Fischer', unreadCount: 2, teamId: 102 });
  expect(peopleData.peopleById.get(2)).toMatchObject({ name: 'Lena Fischer', onlineState: '0_ONLINE' });
  expect(teamData.teamById.get(101)).toMatchObject({ name: 'product-launch', convSubType: 'CH' });
  expect(page.getState().common.unreadChatsCount).toBe(3);
});

it('reads a chat that is opened, here and on the server', async () => {
  page.open(LAUNCH);
  // Whoever goes on before its messages are there has read nothing.
  await waitUntil(() =>
    expect(page.getState().chats.byId.get(LAUNCH)).toMatchObject({ isDirty: false, unreadCount: 0 }),
  );
  page.open(LENA);
  // The page that it is compared with hears of nothing that the server learns later.
  await waitUntil(() => expect(tenant.control.unreadCount({ of: 'Robin Hale', in: 'product-launch' })).toBe(0));
  await isAsGoodAsNew();
  expect(page.getState().common.unreadChatsCount).toBe(1);
});

it('is after a lost connection where it would be without', async () => {
  const lena = await signInTo(tenant, tenant.accounts[1]);
  const room = (await lena('POST /api/v1/chat/rooms', { room_type: 'group', name: 'Short', member_user_ids: [1] }))
    .body;
  // Nobody is told of a room before somebody writes there.
  write('Short and sweet', 'Short');
  const typo = write('Typo');
  const regretted = write('Regretted');
  await waitUntil(() => expect(seenBy(page).messages.at(-1)?.serverId).toBe(regretted.id));
  await waitUntil(() => expect(page.getState().chats.openChatIds).toContain(`G${room.id}`));

  tenant.control.dropPushConnections();
  tenant.control.editMessage({ message: typo.id, text: 'No typo' });
  tenant.control.react({ from: 'Lena Fischer', message: typo.id, emoji: '👍' });
  tenant.control.deleteMessage({ message: regretted.id });
  write('Missed');
  write('Missed elsewhere', 'product-launch');
  write('Hello, I am new here', 'Robin Hale', 'Noah Lindqvist');
  await lena(`DELETE /api/v1/chat/rooms/${room.id}?for_all=true`);
  await waitUntil(() => expect(page.pusher.getConnectionState()).toBe('connected'));
  write('Right after');
  await waitUntil(() => expect(page.getState().chats.byId.has(`G${room.id}`)).toBe(false));
  await isAsGoodAsNew();
  page.open(LAUNCH);
  await isAsGoodAsNew();
});

it('is after an outage of the server where it would be without', async () => {
  await tenant.control.goDown({ kind: 'refused' });
  write('Written while it was down', 'product-launch');
  write('Missed again');
  await tenant.control.comeBack();
  await isAsGoodAsNew();
});

it('has the last chats at once after a restart, before the server answers', async () => {
  const before = seenBy(page);
  page.close();
  await tenant.control.goDown({ kind: 'refused' });
  page = await loadPage();
  page.showHome();
  const { rows, open, pinned } = seenBy(page);
  expect([open, pinned]).toEqual([before.open, before.pinned]);
  expect(Object.keys(rows).sort()).toEqual(Object.keys(before.rows).sort());
  expect(page.getState().chats.byId.get(LENA)?.name).toBe('Lena Fischer');
  await waitUntil(() => expect(page.getState().chats.byId.get(LAUNCH)?.messageIds.length).toBeGreaterThan(3));
  page.open(LAUNCH);
  const { messages } = seenBy(page);
  // What came in the last moment may not have reached the disk; nothing is missing between.
  const first = before.messages.findIndex(({ serverId }) => serverId === messages[0]?.serverId);
  expect(messages).toEqual(before.messages.slice(first, first + messages.length));

  write('News');
  await tenant.control.comeBack();
  await page.connect();
  await isAsGoodAsNew();
});

it('leaves nothing of the person after a sign-out, and lets no late answer in', async () => {
  const { dispatch, getState } = page;
  const answers = vi.spyOn(globalThis, 'fetch');
  for (const path of ['rooms', 'rooms/*', 'rooms/*/messages', 'rooms/*/members']) {
    tenant.control.answerNext({ path: `/api/v1/chat/${path}`, delayMs: 300, times: 9 });
  }
  expect(await keptHistories()).not.toEqual([]);
  page.open('G103');
  page.open(LENA);
  page.refreshChats();
  expect(answers.mock.calls.length).toBeGreaterThan(3);

  dispatch(page.logout());
  page.hideHome();
  // As the sign-in page does.
  dispatch({ type: 'navigation/resetStates' });
  const left = getState();
  await Promise.allSettled(answers.mock.results.map(({ value }) => value));
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(getState()).toBe(left);
  expect(left.chats.byId.size + left.messages.byId.size + left.peopleData.peopleById.size).toBe(0);
  const written = JSON.stringify({ ...localStorage });
  for (const text of ['Lena Fischer', 'product-launch', 'Missed']) expect(written).not.toContain(text);
  await expect.poll(keptHistories).toEqual([]);
});
