/*
 * Checks where keystrokes end up when the focus moves or the field being typed in disappears.
 * Before each test, `beforeEach` starts a new tenant and client, signs in and opens the room
 * `first`, so each test begins with the cursor in that chat and with no sent messages. The tests
 * then type blindly through `page.keyboard`, without choosing a field, and compare the fields with
 * `written` and the requests with `sent`. Text may continue in its own field or be dropped, but it
 * must not reach another chat.
 */
import type { Page } from 'playwright-core';
import { beforeEach, expect, it, onTestFinished } from 'vitest';
import type { CompanySeed } from '../tenant/CompanySeed';
import { companies } from '../tenant/seed';
import type { Tenant } from '../tenant/startTenant';
import { signInTo } from '../tenant/testing/tenantClient';
import { trustTenantCertificate } from '../tenant/testing/trustTenantCertificate';
import { findRowCentre, openChat } from './clickRow';
import { startClient } from './client';
import { pressKey } from './pressKey';
import { signIn } from './signIn';
import { newTenant } from './tenant';

const [company] = companies as [CompanySeed];
const members = Object.keys(company.people).slice(0, 3);
const [, colleague = ''] = members;
const author = company.people[colleague]?.name ?? '';
/**
 * The fifth person isn't among the first three, who are the members of all the rooms, so a chat
 * with this person has to be created first.
 */
const stranger = Object.values(company.people)[4]?.name ?? '';
/**
 * Only `third` gets a long history, so that a message can be scrolled far out of view. Its lines
 * run from 200 minutes ago (`at` = 0) to 41 minutes ago (`at` = 159), which leaves the greeting, 2
 * minutes old, as the newest message in each room.
 */
const rooms = ['first', 'second', 'third'].map((name) => ({
  kind: 'channel' as const,
  name,
  members,
  messages: [
    ...Array.from({ length: name === 'third' ? 160 : 0 }, (_, at) => ({
      from: colleague,
      ago: `${200 - at}m`,
      text: `Line ${at}. ${'It goes on. '.repeat(20)}`,
    })),
    { from: colleague, ago: '2m', text: `Hello in ${name}` },
  ],
}));

let tenant: Tenant;
let page: Page;

const box = () => page.locator('#editableDiv');
/**
 * Editable elements often hold typed spaces as non-breaking ones, so these are replaced before
 * comparing. Spaces at the end are cut off, which means that a test can only prove such a space by
 * typing another word after it.
 */
const written = async () => (await box().innerText()).replace(/\u00a0/g, ' ').trimEnd();
const greeting = (name: string) => page.locator('article', { hasText: `Hello in ${name}` });
/**
 * Compares the whole text of an element with the name, because a plain text search for `first`
 * would also find a row that shows `Hello in first`.
 */
const rowOf = (name: string) => page.locator('[data-chat-id]').filter({ has: page.getByText(name, { exact: true }) });
const openRoom = async (name: string) => {
  await openChat(page, name);
  await greeting(name).waitFor();
};
/** Leaves a channel as if the user did so on another device. */
async function leave(name: string): Promise<void> {
  // The argument is evaluated now, before the first request below, and the function that it
  // returns runs when the test has finished.
  onTestFinished(trustTenantCertificate(tenant));
  const send = await signInTo(tenant);
  const { body } = await send('GET /api/v1/chat/rooms');
  const { id } = body.rooms.find((room: { name: string }) => room.name === name);
  const people = await send(`GET /api/v1/chat/rooms/${id}/members`);
  // The entry is found by the name of the user, but the request below needs the id of the
  // membership entry itself, not the one of the user.
  const own = people.body.find((each: { user: { name: string } }) => each.user.name === tenant.accounts[0]?.name);
  await send(`DELETE /api/v1/chat/rooms/${id}/members/${own.id}`);
}

const sent = () => tenant.control.received().filter(({ method, path }) => method === 'POST' && /messages$/.test(path));

beforeEach(async () => {
  tenant = await newTenant([{ ...company, rooms }]);
  ({ page } = await startClient(tenant));
  await signIn(page, tenant);
  await openRoom('first');
});

it('pressing Enter twice in the chat switcher opens a chat, but doesn’t send its draft', async () => {
  const keys = page.keyboard;
  await keys.type('half a sent');
  await openRoom('second');
  await keys.press('Control+k');
  await page.getByRole('combobox').waitFor();
  await keys.type('first');
  // The first Enter chooses the chat. The second one arrives when the draft may already have the
  // cursor, and would send it if it weren't ignored.
  await pressKey(page, 'Enter', 'twice');
  await greeting('first').waitFor();
  await expect.poll(written).toBe('half a sent');
  // Nothing can be polled for when a message should not be sent, so the test leaves enough time
  // for a wrong request to show up.
  await page.waitForTimeout(600);
  expect([await written(), sent().length]).toEqual(['half a sent', 0]);
  // The second Enter was ignored, but pressing Enter after a pause must send the draft.
  await keys.press('Enter');
  await expect.poll(() => sent().length).toBe(1);

  await keys.type('@chan');
  await pressKey(page, 'Enter', 'twice');
  await page.waitForTimeout(250);
  expect(await page.getByRole('dialog').count()).toBe(0);

  await keys.press('Control+a');
  await keys.press('Backspace');
  await keys.type('@');
  // Waits for the suggestions before typing on, so that Enter chooses the author from the list
  // instead of sending the typed text.
  await page.locator('#mention-suggestions').getByText(author).waitFor();
  await keys.type(author.slice(0, 4));
  await keys.press('Enter');
  await expect.poll(written).toBe(author);

  // The first click opens the chat and ends the search, so another chat appears under the mouse. The second click must
  // not open this other chat.
  await page.getByPlaceholder('Search chats').fill('third');
  // The row of `first` must have been filtered out before the double click, and its return below
  // shows that the search has ended.
  await rowOf('first').waitFor({ state: 'detached' });
  await rowOf('third').dblclick();
  await rowOf('first').waitFor();
  await page.waitForTimeout(600);
  await greeting('third').waitFor();
});

it('when a thread or chat closes while the user is typing, the rest of the text doesn’t appear in another chat', async () => {
  const keys = page.keyboard;
  const { id } = tenant.control.sendMessage({ from: author, to: 'first', text: 'Shall we?' });
  const message = page.locator('article', { hasText: 'Shall we?' });
  // Waits, because clicks on a message that has just appeared are ignored.
  await findRowCentre(message);
  await message
    .getByRole('button', { name: /thread/i })
    .first()
    .click();
  await page.locator('#threadReplyDiv').waitFor();
  await page.locator('#threadReplyDiv').click();
  await keys.type('Yes, but');
  tenant.control.deleteMessage({ message: id });
  await page.locator('#threadReplyDiv').waitFor({ state: 'detached' });
  // The field with the cursor is gone, so this text and the Enter have no target. They must be
  // dropped until the user clicks into a box again.
  await keys.type(' not today');
  await keys.press('Enter');
  expect(await written()).toBe('');
  await box().click();

  await keys.type('in the first');
  await leave('first');
  await rowOf('first').waitFor({ state: 'detached' });
  await keys.type(' and more');
  await keys.press('Enter');
  // Neither the text typed before the channel vanished nor the rest may appear in the chat that is
  // shown now, and Enter must not have sent anything.
  expect([await written(), sent().length]).toEqual(['', 0]);
  await box().click();
  await keys.type('meant');
  expect(await written()).toBe('meant');
});

it('keeps typed text when the user scrolls away from an edited message, or when a new chat opens slowly', async () => {
  const keys = page.keyboard;
  const editor = page.locator('#inlineEditMessageDiv');
  await openRoom('third');
  await keys.type('one');
  await keys.press('Enter');
  await expect.poll(() => sent().length).toBe(1);
  await expect.poll(written).toBe('');
  await page.waitForTimeout(500);
  // Pressed in the empty message box, ArrowUp opens the sent message `one` for editing.
  await keys.press('ArrowUp');
  await editor.waitFor();
  await keys.type(' two');
  // Scrolls up until the edited message is too far away to be rendered.
  const toTop = () => page.locator('#scrollbarchatitem').evaluate((list) => list.scrollTo(0, 0));
  // Scrolls again with each attempt, since the list may move or grow in the meantime. A count of 0
  // means that the editor has been removed from the page.
  await expect.poll(() => toTop().then(() => editor.count())).toBe(0);
  // Typed while the editor doesn't exist. The text must bring the editor back and follow what was
  // there, which gives `one two three`.
  await keys.type(' three');
  await editor.waitFor();
  expect((await editor.innerText()).replace(/\u00a0/g, ' ')).toBe('one two three');
  await keys.press('Escape');

  // Opens a new chat over a slow connection. Text that the user types before the chat opens must be sent to this chat.
  const [inThird] = sent();
  // Must be set before the click on the person, so that the chat can't open until `releaseAnswers`
  // is called.
  tenant.control.answerNext({ path: '/api/v1/chat/rooms', method: 'POST', isHeld: true });
  await page.getByTestId('nav-people').click();
  await page.getByText(stranger, { exact: true }).first().click();
  await keys.type('for you alone');
  await keys.press('Enter');
  tenant.control.releaseAnswers();
  await expect.poll(() => sent().length).toBe(2);
  // The path names the room, so a path that differs from the first message's shows that the text
  // didn't go to `third`.
  expect(sent().at(-1)?.path).not.toBe(inThird?.path);
  await openRoom('third');
  expect(await written()).toBe('');
});

it('after a click on a message, typed text stays in its message box or is ignored, but never appears in another one', async () => {
  const keys = page.keyboard;
  const message = page.locator('#scrollbarchatitem').locator(greeting('first'));
  await keys.type('see ');
  await message.hover();
  // A click on a button takes the focus out of the message box. Since only one field can be meant
  // here, the next letters must still go there.
  await message.getByTitle('Like').click();
  await keys.type('you');
  await keys.press('Control+k');
  await page.getByRole('combobox').waitFor();
  await keys.press('Escape');
  await page.getByRole('combobox').waitFor({ state: 'detached' });
  await keys.type(' at nine');
  expect(await written()).toBe('see you at nine');

  await message.hover();
  await message.getByTitle('Reply in thread').click();
  const reply = page.locator('#threadReplyDiv');
  await reply.waitFor();
  await keys.type('Yes');
  // With a thread open there are two message boxes, and this click chooses neither. The `!` is
  // therefore dropped, until a click inside the thread panel makes the reply the target.
  await message.getByText('Hello').click();
  await keys.type('!');
  expect([await written(), await reply.innerText()]).toEqual(['see you at nine', 'Yes']);
  await page.getByTestId('thread-panel').getByText('Hello').click();
  await keys.type('!');
  expect(await reply.innerText()).toBe('Yes!');
});

it('continues in the text that the user has left for another app, with the space at its end', async () => {
  const keys = page.keyboard;
  const reply = page.locator('#threadReplyDiv');
  const lookElsewhere = async () => {
    await page.getByTestId('nav-recorder').click();
    // Returning before the chat has left the page would test nothing, because the old fields would
    // still be there.
    await box().waitFor({ state: 'detached' });
    await page.getByTestId('nav-chats').click();
    await reply.waitFor();
  };
  const message = page.locator('#scrollbarchatitem').locator(greeting('first'));
  await message.hover();
  await message.getByTitle('Reply in thread').click();
  await reply.waitFor();
  await keys.type('Yes, ');
  await lookElsewhere();
  await keys.type('today');
  // Moves the cursor from the thread to the message box, so after the second detour the typing
  // must continue here and not in the reply.
  await box().click();
  await keys.type('see ');
  await lookElsewhere();
  await keys.type('you');
  expect([await written(), await reply.innerText()]).toEqual(['see you', 'Yes, today']);

  const search = page.getByPlaceholder('Find People');
  // Visits the people twice, because the search field must also get the focus when the user comes
  // back to it. The message box is on that page too, with its draft, and must not receive the
  // name.
  for (const app of ['nav-people', 'nav-recorder', 'nav-people']) {
    await page.getByTestId(app).click();
    if (app === 'nav-people') await search.waitFor();
    else await box().waitFor({ state: 'detached' });
  }
  await keys.type('lena');
  expect([await written(), await search.inputValue()]).toEqual(['see you', 'lena']);
  await page.getByTestId('nav-chats').click();
});

it('undo and redo only change the field with the cursor', async () => {
  const search = page.getByPlaceholder('Search chats');
  const pressOften = async (key: string) => {
    // Three presses are more than the single words here should need, so each call also shows that
    // surplus presses don't spill over into the other field.
    for (let times = 0; times < 3; times += 1) await page.keyboard.press(key);
    return { search: await search.inputValue(), message: await written() };
  };
  await page.keyboard.type('sent');
  await page.keyboard.press('Enter');
  await expect.poll(() => sent().length).toBe(1);
  await pressOften('Control+z');
  // Redo must not insert the sent text again.
  expect(await pressOften('Control+y')).toEqual({ search: '', message: '' });
  await page.keyboard.type('draft');
  await search.click();
  await page.keyboard.type('name');
  // The search field has the cursor, so it's emptied while the draft stays. After the click into
  // the message box below, it's the other way round.
  expect(await pressOften('Control+z')).toEqual({ search: '', message: 'draft' });
  expect(await pressOften('Control+y')).toEqual({ search: 'name', message: 'draft' });
  await box().click();
  expect(await pressOften('Control+z')).toEqual({ search: 'name', message: '' });
  expect(await pressOften('Control+y')).toEqual({ search: 'name', message: 'draft' });
});
