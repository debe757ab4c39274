import type { Locator, Page } from 'playwright-core';
import { expect, it, onTestFinished } from 'vitest';
import type { CompanySeed } from '../tenant/CompanySeed';
import { companies } from '../tenant/seed';
import type { Tenant } from '../tenant/startTenant';
import { type Send, signInTo } from '../tenant/testing/tenantClient';
import { trustTenantCertificate } from '../tenant/testing/trustTenantCertificate';
import { findRowCentre } from './clickRow';
import { startClient } from './client';
import { RandomUser } from './randomUser';
import { savedDrafts } from './savedDrafts';
import { signIn } from './signIn';
import { newTenant } from './tenant';

/** The number of random sequences of user actions in this test. To run others, set RANDOM_INPUT_SEED. */
const RUNS = Number(process.env.RANDOM_INPUT_RUNS ?? 20);
const SEED = Number(process.env.RANDOM_INPUT_SEED ?? 1);
/** Time limit in milliseconds. Only a failing run needs this long. */
const LONGEST_MS = 120_000 + RUNS * 10_000;

const [company] = companies as [CompanySeed];
const members = Object.keys(company.people).slice(0, 3);
const [, colleague = '', third = ''] = members;
const author = company.people[colleague]?.name ?? '';
const messages = [{ from: colleague, ago: '2h', text: 'Good morning' }];
const CHANNELS = ['amber', 'birch', 'cedar', 'dunes', 'ember'];
/** A channel to which the user doesn't belong. */
const FOREIGN = 'flint';
const rooms = [
  ...CHANNELS.map((name) => ({ kind: 'channel' as const, name, members, messages })),
  { kind: 'channel' as const, name: FOREIGN, members: [colleague, third], messages },
];

let tenant: Tenant;
let page: Page;
let randomUser: RandomUser;
let me: Send;
let other: Send;
let myId: number;

const roomIds = new Map<string, number>();
/** Maps the id of a thread's first message to the name that the test uses for this thread. */
const roots = new Map<number, string>();
/** The expected drafts, keyed by channel. */
const drafts = new Map<string, string>();
/** The name of the open channel. Empty when none is open. */
let open: string;
/**
 * The last channel that `openShortLived` has created, and from which the user is then removed. `FOREIGN` until there is
 * one.
 */
let left: string;

const myName = () => tenant.accounts[0]?.name ?? '';
const box = () => page.locator('#editableDiv');
const dialog = () => page.getByRole('dialog');
const rowOf = (name: string) => page.locator('[data-chat-id]').filter({ has: page.getByText(name, { exact: true }) });
const messageOf = (text: string) => page.locator('#scrollbarchatitem article', { hasText: text });
/** Waits until the user can have seen a new message, because earlier clicks on it are ignored. */
async function seenMessage(text: string): Promise<Locator> {
  await findRowCentre(messageOf(text));
  return messageOf(text);
}
/** Messages in the open channel that are still being sent. */
const underWay = () => page.locator('#scrollbarchatitem article[id^="pending_"]', { hasNotText: 'Refused.' });
const addressOf = (name: string) => `${tenant.address}/apps/chat/rooms/${roomIds.get(name)}`;
const write = (to: string, text: string, from = author) => tenant.control.sendMessage({ from, to, text }).id;
/** Another user sends a message, which moves its chat to the top of the chat list. */
const othersWrite = () => write(randomUser.pick(CHANNELS), 'By the way');
const focusedDraft = () => page.evaluate(() => document.activeElement?.getAttribute('data-draft'));
const plain = (html: string) =>
  html
    .replace(/<[^>]*>/g, '')
    .replace(/&nbsp;|\s/g, ' ')
    .trim();

const EVENTS = ['nothing', 'others write', 'lost connection'] as const;
const SENDING_EVENTS = [...EVENTS, 'slow response', 'lost response'] as const;

/** Simulates an event while the user types, for example a lost response. */
function happen(event: (typeof SENDING_EVENTS)[number]): void {
  const path = '/api/v1/chat/rooms/*/messages';
  const busy = { status: 503, body: { error: { code: 'busy', message: 'Busy' } } };
  if (event === 'others write') othersWrite();
  if (event === 'lost connection') tenant.control.dropPushConnections();
  if (event === 'slow response') tenant.control.answerNext({ path, method: 'POST', isHeld: true });
  if (event === 'lost response') tenant.control.answerNext({ path, method: 'POST', isCarriedOut: true, ...busy });
}

const ways: Record<string, (name: string) => Promise<void>> = {
  row: (name) => randomUser.clickRow(rowOf(name), othersWrite),
  async switcher(name) {
    await page.keyboard.press('Control+k');
    await dialog().getByRole('combobox').waitFor();
    await page.keyboard.type(name);
    await randomUser.press('Enter');
  },
  async search(name) {
    await page.getByPlaceholder('Search chats').click();
    await page.keyboard.type(name);
    for (const each of CHANNELS) if (each !== name) await rowOf(each).waitFor({ state: 'detached' });
    await randomUser.clickRow(rowOf(name), othersWrite);
  },
  async link(name) {
    write(open, `Look ${randomUser.runNumber} ${addressOf(name)}`);
    const message = await seenMessage(`Look ${randomUser.runNumber}`);
    await randomUser.click(message.locator('a').first(), othersWrite);
  },
};

/** Waits until a dialog opens, and closes it. */
async function giveUp(): Promise<void> {
  // No user can press Escape before the dialog has taken the keyboard focus, a few milliseconds after it appears.
  await page.locator('[role="dialog"]:focus-within').waitFor();
  await page.keyboard.press('Escape');
  await dialog().waitFor({ state: 'detached' });
}

/** Actions with the mouse before the user types, for example a reaction to a message. */
const deeds: Record<string, (message: Locator) => Promise<unknown>> = {
  nothing: async () => {},
  click: (message) => message.getByText('News').click(),
  async reaction(message) {
    await message.hover();
    await message.getByTitle('Like').click();
  },
  async copy(message) {
    await message.hover();
    await message.getByTitle('More Actions').click();
    await page.getByTestId('message-copy-message').click();
    await page.getByRole('menu').waitFor({ state: 'detached' });
  },
  async profile(message) {
    await message.getByRole('button', { name: author }).click();
    await giveUp();
  },
  async poll() {
    await page.getByTestId('sendbar-poll').click();
    await giveUp();
  },
  async 'link to a message'(message) {
    const [room, , id] = (await message.getAttribute('id'))?.split('_') ?? [];
    write(open, `There ${randomUser.runNumber} ${tenant.address}/apps/chat/rooms/${room}?message=${id}`);
    await (await seenMessage(`There ${randomUser.runNumber}`)).locator('a').first().click();
  },
  async 'a later time'() {
    await page.getByTestId('sendbar-schedule').click();
    await giveUp();
  },
  'right click on another chat': () => rowOf(randomUser.pick(CHANNELS)).click({ button: 'right' }),
  async 'Ask AI comes or goes'() {
    await page.getByTestId('header-ask-ai').click();
    await box().click();
  },
};

/** Opens a channel in a random way, for example with the search, and expects the channel's draft in the message box. */
async function openChannel(name: string): Promise<void> {
  const isAway = open !== '' && open !== name;
  await ways[randomUser.pick(Object.keys(ways).filter((way) => way !== 'link' || isAway))]?.(name);
  await expect.poll(focusedDraft).toBe(`G${roomIds.get(name)}`);
  await expect.poll(async () => plain(await box().innerHTML())).toBe(drafts.get(name) ?? '');
  open = name;
}

async function openAny(): Promise<string> {
  const name = randomUser.pick(CHANNELS);
  await openChannel(name);
  write(name, `News ${randomUser.runNumber}`);
  await deeds[randomUser.pick(Object.keys(deeds))]?.(await seenMessage(`News ${randomUser.runNumber}`));
  return name;
}

async function emptyBox(): Promise<void> {
  // The first key returns the keyboard focus to the message box, in case the user has clicked somewhere else.
  await page.keyboard.type('x');
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Backspace');
  drafts.set(open, '');
}

/** Creates and opens a channel from which the user will be removed. */
async function openShortLived(): Promise<string> {
  left = `guest${randomUser.runNumber}`;
  const body = { room_type: 'channel', name: left, member_user_ids: [myId] };
  const { room } = await randomUser.ask(other, 'POST /api/v1/chat/rooms', body);
  roomIds.set(left, room.id);
  write(left, 'Welcome');
  await rowOf(left).waitFor();
  await openChannel(left);
  return left;
}

const findMe = async (room: string) => {
  const people = await randomUser.ask(other, `GET /api/v1/chat/rooms/${roomIds.get(room)}/members`);
  return people.find(({ user }: { user: { name: string } }) => user.name === myName());
};

async function takeOut(): Promise<void> {
  const { id } = await findMe(open);
  await randomUser.ask(me, `DELETE /api/v1/chat/rooms/${roomIds.get(open)}/members/${id}`);
  open = '';
}

/** What a sequence of actions should change on the server, apart from drafts. */
interface Outcome {
  /** The message that the server must receive. */
  arrives?: string;
  /** Requests that the page must send besides messages, for example "POST /api/v1/chat/rooms". */
  changes?: string[];
}

const scenarios: Record<string, () => Promise<Outcome>> = {
  async message() {
    const name = await openAny();
    const before = drafts.get(name);
    // Sometimes types a space first, which would press a button that has the keyboard focus by mistake.
    const comma = before ? randomUser.pick([', ', ' ']) : '';
    await page.keyboard.type(comma);
    const event = randomUser.pick(SENDING_EVENTS);
    const text = (before ?? '') + comma + (await randomUser.type(name, () => happen(event)));
    const isSent = await randomUser.finish();
    drafts.set(name, isSent ? '' : text);
    return isSent ? { arrives: `${text}.` } : {};
  },

  /**
   * The user continues to type while a dialog asks whether to notify many people. The typed keys must not confirm the
   * dialog.
   */
  async announcement() {
    const name = await openAny();
    await emptyBox();
    const isSlow = randomUser.pick(['at once', 'slow']) === 'slow';
    tenant.control.answerNext({
      path: '/api/v1/chat/rooms/*/mention_audience',
      body: { allowed: true, count: 59, confirm_above: 10 },
      isHeld: isSlow,
    });
    await page.keyboard.type('@channel ');
    await randomUser.press('Enter');
    if (!isSlow && randomUser.pick(['write on', 'breathe']) === 'breathe') await dialog().waitFor();
    await randomUser.type(name, () => tenant.control.releaseAnswers());
    await randomUser.press('Enter');
    await dialog().waitFor();
    await randomUser.press('Escape');
    await dialog().waitFor({ state: 'detached' });
    await box().click();
    await emptyBox();
    return { changes: ['POST /api/v1/chat/rooms/*/mention_audience'] };
  },

  /**
   * The server rejects a message, and an error dialog opens while the user types the next message. The typed text must
   * not get lost.
   */
  async 'refused message'() {
    const name = await openAny();
    await emptyBox();
    const path = `/api/v1/chat/rooms/${roomIds.get(name)}/messages`;
    const body = { error: { code: 'closed', message: 'Closed' } };
    const delayMs = Number(randomUser.pick(['0', '100', '300']));
    // Removes the error response of an earlier sequence of actions, in case it was never used.
    tenant.control.forgetAnswers();
    // Waits until all earlier messages were sent. Otherwise, one of them could get the error response that is meant for
    // the next message.
    await expect.poll(() => underWay().count()).toBe(0);
    tenant.control.answerNext({ path, method: 'POST', status: 422, body, delayMs });
    await page.keyboard.type('Refused.');
    await randomUser.press('Enter');
    await page.waitForTimeout(Number(randomUser.pick(['0', '150', '400'])));
    const text = await randomUser.type(name, () => {});
    await dialog().getByRole('button').last().click();
    await dialog().waitFor({ state: 'detached' });
    drafts.set(name, text);
    return {};
  },

  async 'message to a channel that goes'() {
    const name = await openShortLived();
    await randomUser.type(name, takeOut);
    await rowOf(name).waitFor({ state: 'detached' });
    await randomUser.finish();
    return {};
  },

  async reply() {
    const place = `root${randomUser.runNumber}`;
    const id = write(await openAny(), `${place} begins`);
    roots.set(id, place);
    const reply = async () => {
      await seenMessage(place);
      await randomUser.click(messageOf(place).getByTitle('Reply in thread'), othersWrite);
      await expect.poll(focusedDraft).toBe(`${roomIds.get(open)}:${id}`);
    };
    await reply();
    const first = randomUser.pick(['reply', 'look elsewhere', 'click the message']);
    if (first === 'look elsewhere') {
      await box().click();
      await reply();
    }
    if (first === 'click the message') await page.getByTestId('thread-root').getByText(place).click();
    const event = randomUser.pick([...SENDING_EVENTS, 'deleted']);
    const isDeleted = event === 'deleted';
    const remove = () => tenant.control.deleteMessage({ message: id });
    const text = await randomUser.type(place, () => (isDeleted ? remove() : happen(event)));
    if (isDeleted) await page.locator('#threadReplyDiv').waitFor({ state: 'detached' });
    const isSent = await randomUser.finish();
    const close = page.getByTestId('thread-panel-close');
    if (await close.isVisible()) await randomUser.click(close, othersWrite);
    return isSent && !isDeleted ? { arrives: `${text}.` } : {};
  },

  async correction() {
    const name = await openAny();
    await emptyBox();
    const place = `edit${randomUser.runNumber}`;
    const id = write(name, `${place} begins.`, myName());
    await messageOf(place).waitFor();
    await page.keyboard.press('ArrowUp');
    await expect.poll(focusedDraft).toContain('edit');
    const event = randomUser.pick([...EVENTS, 'deleted']);
    const isDeleted = event === 'deleted';
    const remove = () => tenant.control.deleteMessage({ message: id });
    await page.keyboard.type(' ');
    const text = await randomUser.type(place, () => (isDeleted ? remove() : happen(event)));
    const editor = page.locator('#inlineEditMessageDiv');
    if (isDeleted) await editor.waitFor({ state: 'detached' });
    const isSaved = await randomUser.finish();
    // When a message is deleted while the user is editing it, its text moves to the message box, where the user can go
    // on typing and send it.
    if (isDeleted && !isSaved) {
      // A space typed at the moment of the deletion has no effect.
      const letters = (typed: string) => typed.replaceAll(' ', '');
      const kept = plain(await box().innerHTML());
      expect(kept).toContain(place);
      expect(letters(`${place} begins. ${text}`)).toContain(letters(kept));
      await box().click();
      await emptyBox();
      return {};
    }
    if (!isSaved) await randomUser.press('Escape');
    await editor.waitFor({ state: 'detached' });
    return isSaved ? { arrives: `${place} begins. ${text}.` } : {};
  },

  async poll() {
    const name = await openAny();
    await randomUser.click(page.getByTestId('sendbar-poll'), othersWrite);
    await page.locator('#create-poll-question').waitFor();
    const event = randomUser.pick(EVENTS);
    const question = `${await randomUser.type(name, () => happen(event))}.`;
    const ending = randomUser.pick(['leave', 'by key', 'by pointer']);
    if (ending === 'leave') {
      await randomUser.press('Escape');
      return {};
    }
    await page.keyboard.type('.');
    for (const option of ['yes', 'no']) {
      await page.keyboard.press('Tab');
      await page.keyboard.type(option);
    }
    if (ending === 'by key') await randomUser.press('Enter');
    else await randomUser.click(page.getByTestId('poll-post'), othersWrite);
    return { arrives: question, changes: ['POST /api/v1/chat/rooms/*/polls'] };
  },

  async 'poll in a channel that goes'() {
    const name = await openShortLived();
    await page.getByTestId('sendbar-poll').click();
    await page.locator('#create-poll-question').waitFor();
    await randomUser.type(name, takeOut);
    await dialog().waitFor({ state: 'detached' });
    await randomUser.finish();
    return {};
  },

  /**
   * The user enters the members of a new channel faster than the server finds them. All of them must still be added.
   */
  async members() {
    const name = `team${randomUser.runNumber}`;
    const chosen = [colleague, third].map((key) => company.people[key]?.name ?? '');
    await page.getByTitle('Create a channel').first().click();
    await dialog().waitFor();
    await page.keyboard.type(name);
    await page.getByPlaceholder('Add people').click();
    const delayMs = Number(randomUser.pick(['0', '60', '300', '1000']));
    tenant.control.answerNext({ path: '/api/v1/users', method: 'GET', delayMs, times: chosen.length });
    for (const person of chosen) {
      await page.keyboard.type(person, { delay: Number(randomUser.pick(['10', '40'])) });
      await randomUser.press('Enter');
    }
    await page.getByTestId('channel-dialog-submit').click();
    await dialog().waitFor({ state: 'detached' });
    open = '';
    const { rooms: listed } = await randomUser.ask(me, 'GET /api/v1/chat/rooms');
    roomIds.set(name, listed.find((room: { name: string }) => room.name === name)?.id);
    const people = await randomUser.ask(me, `GET /api/v1/chat/rooms/${roomIds.get(name)}/members`);
    const there = people.map(({ user }: { user: { name: string } }) => user.name);
    expect(there.sort()).toEqual([myName(), ...chosen].sort());
    const { id } = await findMe(name);
    await randomUser.ask(me, `DELETE /api/v1/chat/rooms/${roomIds.get(name)}/members/${id}`);
    await rowOf(name).waitFor({ state: 'detached' });
    return { changes: ['POST /api/v1/chat/rooms'] };
  },

  async saved() {
    for (const text of ['one', 'two'].map((each) => `Keep ${randomUser.runNumber} ${each}`)) {
      const name = randomUser.pick(CHANNELS);
      const id = write(name, text);
      await randomUser.ask(me, `POST /api/v1/chat/rooms/${roomIds.get(name)}/messages/${id}/save`);
    }
    await page.locator('[data-view="saved"]').click();
    open = '';
    const remove = page.getByRole('button', { name: 'Remove' });
    const savedRow = (each: string) =>
      page.getByRole('listitem').filter({ hasText: `Keep ${randomUser.runNumber} ${each}`, has: remove });
    await randomUser.click(savedRow('two').getByRole('button', { name: 'Remove' }), othersWrite);
    await savedRow('two').waitFor({ state: 'detached' });
    await savedRow('one').waitFor();
    return { changes: ['DELETE /api/v1/chat/saved/*'] };
  },

  /**
   * The user clicks a link to a channel that they haven't joined. A dialog asks whether to join it. If the user is
   * already typing again, a toast appears instead of the dialog.
   */
  async question() {
    const name = await openAny();
    await emptyBox();
    write(name, `Ask ${randomUser.runNumber} ${addressOf(FOREIGN)}`);
    const link = (await seenMessage(`Ask ${randomUser.runNumber}`)).locator('a').first();
    if (randomUser.pick(['at once', 'slow']) === 'at once') {
      await randomUser.click(link, othersWrite);
      await dialog().waitFor();
      await randomUser.press('Escape');
      return {};
    }
    const path = `/api/v1/chat/rooms/${roomIds.get(FOREIGN)}`;
    tenant.control.answerNext({ path, method: 'GET', isHeld: true });
    await randomUser.click(link, othersWrite);
    await box().click();
    const text = await randomUser.type(name, () => tenant.control.releaseAnswers());
    await page.getByText(`“${FOREIGN}” is ready to open.`).first().waitFor();
    const isSent = await randomUser.finish();
    drafts.set(name, isSent ? '' : text);
    return isSent ? { arrives: `${text}.` } : {};
  },
};

interface MessagePayload {
  id: number;
  body: string;
  user_name: string;
  parent_message_id: number | null;
}

/** Returns the latest messages, each with the name of the channel or thread in which it has arrived. */
async function readMessages() {
  const query = 'limit=20&mark_read=false&include_thread_replies=true';
  const pages = [...CHANNELS, left].map(async (name) => {
    const response = await randomUser.ask(other, `GET /api/v1/chat/rooms/${roomIds.get(name)}/messages?${query}`);
    return response.messages.map(({ id, body, user_name, parent_message_id: root }: MessagePayload) => ({
      place: roots.get(root ?? id) ?? /^edit\d+/.exec(body)?.[0] ?? name,
      text: plain(body),
      isOwn: user_name === myName(),
    }));
  });
  return (await Promise.all(pages)).flat();
}

/** Returns the drafts on this device and on the server. */
async function readDrafts() {
  const names = new Map([...roomIds].map(([name, id]) => [String(id), name]));
  const kept = (await savedDrafts(page)).map(({ place, html }) => {
    const [room = '', root] = place.split(':');
    return { place: Number(root) ? roots.get(Number(root)) : names.get(room), text: plain(html) };
  });
  const { rooms: listed } = await randomUser.ask(me, 'GET /api/v1/chat/rooms');
  const saved = listed.map((room: { name: string; draft_preview: string | null }) => ({
    place: room.name,
    text: room.draft_preview ?? '',
  }));
  return { kept, saved };
}

const isStray = ({ place, text }: { place?: string; text: string }) =>
  [...text.matchAll(/([a-z]+\d*)-\d+[a-z]/g)].some(([, meantFor]) => meantFor !== place);

/** Returns the messages, drafts and open dialogs that a sequence of actions has caused. */
async function readAll() {
  // Sends the responses that the test still holds back. Otherwise, the page might wait for one of them forever.
  tenant.control.releaseAnswers();
  const [sent, { kept, saved }] = await Promise.all([readMessages(), readDrafts()]);
  const own = sent.filter(({ isOwn }) => isOwn).map(({ text }) => text);
  return {
    arrived: own.filter((text) => text.includes(`-${randomUser.runNumber}a`)),
    unfinished: own.filter((text) => !text.endsWith('.')),
    strays: [...sent, ...kept, ...saved].filter(isStray),
    drafts: CHANNELS.map((name) => kept.find(({ place }) => place === name)?.text ?? ''),
    dialogs: await dialog().count(),
  };
}

async function begin(): Promise<void> {
  roomIds.clear();
  roots.clear();
  for (const name of CHANNELS) drafts.set(name, '');
  open = '';
  left = FOREIGN;
  tenant = await newTenant([{ ...company, rooms, apps: { ...company.apps, ask_ai: true } }]);
  ({ page } = await startClient(tenant));
  await signIn(page, tenant);
  onTestFinished(trustTenantCertificate(tenant));
  [me, other] = await Promise.all([signInTo(tenant), signInTo(tenant, tenant.accounts[1])]);
  randomUser = new RandomUser(SEED, page, tenant);
  const listed = await randomUser.ask(other, 'GET /api/v1/chat/rooms');
  for (const { name, id } of listed.rooms) roomIds.set(name, id);
  myId = (await findMe('amber')).user_id;
  // Makes the conversation with Ask AI taller than the window, to test that the whole page doesn't scroll even then.
  await randomUser.ask(me, 'POST /api/v1/ask_ai/messages', { message: 'What is new? '.repeat(400) });
  await rowOf('amber').click();
  await page.getByTestId('header-ask-ai').click();
  await page.locator('textarea:focus').waitFor();
  // Presses the shortcut until the chat switcher opens, because the switcher's code may still be loading.
  const switcher = dialog().getByRole('combobox');
  await expect.poll(() => page.keyboard.press('Control+k').then(() => switcher.isVisible())).toBe(true);
  await page.keyboard.press('Escape');
  await switcher.waitFor({ state: 'detached' });
  randomUser.changes();
}

it(
  `text, clicks and keys only affect what the user meant, even if the page changes meanwhile (seed ${SEED})`,
  async () => {
    await begin();
    for (let runNumber = 1; runNumber <= RUNS; runNumber += 1) {
      randomUser.beginRun(runNumber);
      try {
        const { arrives, changes = [] } = (await scenarios[randomUser.pick(Object.keys(scenarios))]?.()) ?? {};
        await expect.poll(readAll).toEqual({
          arrived: arrives ? [arrives] : [],
          unfinished: [],
          strays: [],
          drafts: CHANNELS.map((name) => drafts.get(name)),
          dialogs: 0,
        });
        expect(randomUser.changes()).toEqual(changes);
        await randomUser.look();
      } catch (failure) {
        throw new Error(`Run ${runNumber} of seed ${SEED}: ${randomUser.story.join(', ')}`, { cause: failure });
      }
    }
  },
  LONGEST_MS,
);
