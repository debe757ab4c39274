import type { Page } from 'playwright-core';
import { beforeEach, expect, it } from 'vitest';
import type { CompanySeed } from '../tenant/CompanySeed';
import { companies } from '../tenant/seed';
import { clickRow } from './clickRow';
import { type Client, startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

const [company] = companies as [CompanySeed];
const members = Object.keys(company.people).slice(0, 3);
const [, colleague = ''] = members;
const colleagueName = company.people[colleague]?.name ?? '';
const rooms = ['first', 'second'].map((name) => ({
  kind: 'group' as const,
  name,
  members,
  messages: [{ from: colleague, ago: '2h', text: `Hello in ${name}` }],
}));

let client: Client;
let page: Page;

const box = () => page.locator('#editableDiv');
const written = async () => (await box().innerText()).replace(/\u00a0/g, ' ').trimEnd();
const openRoom = async (name: string) => {
  await clickRow(page.getByText(name, { exact: true }).first());
  // The chat list contains the same text, so this waits for the message in the open chat.
  await page.locator('article', { hasText: `Hello in ${name}` }).waitFor();
};

beforeEach(async () => {
  const tenant = await newTenant([{ ...company, rooms }]);
  client = await startClient(tenant);
  page = client.page;
  await signIn(page, tenant);
  await openRoom('first');
});

it('the user can write mentions, emoji, Japanese text and formatting', async () => {
  const keys = page.keyboard;
  await keys.type('Hi @');
  await page.locator('#mention-suggestions').getByText(colleagueName).waitFor();
  await keys.type(colleagueName.slice(0, 3));
  await page.locator('#mention-suggestions .item').nth(1).waitFor({ state: 'detached' });
  await keys.press('Enter');
  await expect.poll(written).toBe(`Hi ${colleagueName}`);
  await keys.type(':wave: :rocke');
  await page.getByTestId('emoji-suggestion').first().waitFor();
  await keys.press('Tab');
  expect(await written()).toBe(`Hi ${colleagueName} 👋 🚀`);
  await keys.press('Control+z');
  expect(await written()).toBe(`Hi ${colleagueName} 👋 :rocke`);
  await keys.press('Control+Shift+z');

  // Types Japanese text directly after the mention. Browsers put the cursor inside the mention in this case, but the
  // text must not become a part of the mention.
  const session = await page.context().newCDPSession(page);
  await keys.press('Home');
  for (let letter = 0; letter < 3 + colleagueName.length; letter += 1) await keys.press('ArrowRight');
  await session.send('Input.imeSetComposition', { text: 'に', selectionStart: 1, selectionEnd: 1 });
  await session.send('Input.imeSetComposition', { text: 'にほ', selectionStart: 2, selectionEnd: 2 });
  await session.send('Input.insertText', { text: '日本' });
  expect(await written()).toBe(`Hi ${colleagueName}日本 👋 🚀`);
  await keys.press('Control+z');
  expect(await written()).toBe(`Hi ${colleagueName} 👋 🚀`);

  await keys.press('End');
  await keys.press('Shift+Enter');
  await keys.type('go');
  await keys.press('Shift+ArrowLeft');
  await keys.press('Shift+ArrowLeft');
  await keys.press('Control+b');
  expect(await written()).toBe(`Hi ${colleagueName} 👋 🚀\n**go**`);
  await keys.press('End');
  // The user can undo that they have deleted everything, also if the last line was empty.
  for (const key of ['Shift+Enter', 'Control+a', 'Backspace']) await keys.press(key);
  expect(await written()).toBe('');
  await keys.press('Control+z');
  expect(await written()).toBe(`Hi ${colleagueName} 👋 🚀\n**go**`);
  // Cutting and pasting must keep the complete text with its mention.
  await keys.press('Control+a');
  await keys.press('Control+x');
  expect(await written()).toBe('');
  await keys.press('Control+v');
  await keys.press('Enter');
  const message = page.locator('article', { hasText: '👋' });
  await message.locator('strong', { hasText: 'go' }).waitFor();
  expect(await message.innerText()).toContain(`@${colleagueName.split(' ')[0]}`);
  expect(await written()).toBe('');

  // Two mentions without a space between them remain mentions when the user begins a new line before them.
  await keys.type(`@${colleagueName.slice(0, 3)}`);
  await page.locator('#mention-suggestions').getByText(colleagueName).waitFor();
  await keys.press('Enter');
  for (const key of ['Backspace', 'Control+a', 'Control+c', 'End', 'Control+v', 'Home', 'Shift+Enter']) {
    await keys.press(key);
  }
  expect(await written()).toBe(`\n${colleagueName}${colleagueName}`);
  const mentions = box().locator('kv-mention');
  expect(await mentions.allInnerTexts()).toEqual([colleagueName, colleagueName]);

  // They also remain mentions when the user drags them to the first line, and a single undo returns them.
  await keys.press('Shift+End');
  await mentions.first().dragTo(box(), { targetPosition: { x: 2, y: 10 } });
  await expect.poll(written).toBe(`${colleagueName}${colleagueName}`);
  expect(await mentions.allInnerTexts()).toEqual([colleagueName, colleagueName]);
  await keys.press('Control+z');
  expect(await written()).toBe(`\n${colleagueName}${colleagueName}`);

  // The user can undo that they have pasted a text over a mention.
  for (const key of ['Control+Home', 'x', 'Shift+Home', 'Control+x', 'ArrowDown', 'Shift+End', 'Control+v']) {
    await keys.press(key);
  }
  expect(await written()).toBe('\nx');
  await keys.press('Control+z');
  expect(await mentions.allInnerTexts()).toEqual([colleagueName, colleagueName]);
});

it('copied text keeps its line breaks and formatting, but not the styles of the client', async () => {
  const keys = page.keyboard;
  // Copies the selected text, and returns the HTML that another program would paste.
  const copied = async () => {
    await keys.press('Control+c');
    const html = page.evaluate(
      () =>
        new Promise<string>((resolve) => {
          const read = (event: ClipboardEvent) => resolve(event.clipboardData?.getData('text/html') ?? '');
          document.addEventListener('paste', read, { once: true, capture: true });
        }),
    );
    await box().focus();
    await keys.press('Control+v');
    return html;
  };
  await keys.type('one');
  for (let line = 0; line < 3; line += 1) await keys.press('Shift+Enter');
  await keys.type('**two**');
  expect(await written()).toBe('one\n\n\n**two**');
  // A new line can also be inserted between two others.
  await keys.press('Control+Home');
  await keys.press('End');
  await keys.press('Shift+Enter');
  await keys.type('x');
  expect(await written()).toBe('one\nx\n\n\n**two**');
  await keys.press('Backspace');
  await keys.press('Backspace');
  expect(await written()).toBe('one\n\n\n**two**');
  // A triple click selects a line without its line break, so typing replaces only the text of this line.
  await box().click({ position: { x: 8, y: 10 }, clickCount: 3 });
  await keys.type('one');
  expect(await written()).toBe('one\n\n\n**two**');
  // A double click behind a line moves the cursor there. Chromium would select the line break.
  await box().dblclick({ position: { x: 200, y: 10 } });
  await keys.type('!');
  expect(await written()).toBe('one!\n\n\n**two**');
  await keys.press('Backspace');
  await keys.press('Control+a');
  expect(await copied()).toContain('one<br><br><br><b>two</b>');
  expect(await written()).toBe('one\n\n\n**two**');
  await keys.press('Enter');
  const strong = page.locator('article strong', { hasText: 'two' });
  await strong.dblclick();
  const html = await copied();
  expect(html).toContain('<strong>two</strong>');
  expect(html).not.toMatch(/class=|style=/);
});

it('keeps drafts when the user opens another chat or reloads the page', async () => {
  await page.keyboard.type('deleted');
  for (const key of ['Control+a', 'Backspace']) await page.keyboard.press(key);
  await page.keyboard.type('for the first');
  await page.keyboard.press('Shift+Enter');
  await openRoom('second');
  // Undoing must not insert the word that was deleted in the other chat.
  for (let step = 0; step < 3; step += 1) await page.keyboard.press('Control+z');
  expect(await written()).toBe('');
  await page.keyboard.type('for the second');
  await page.evaluate(() => location.reload());
  page = await client.findPage();
  await page.getByTestId('nav-account').waitFor();
  await openRoom('second');
  await expect.poll(written).toBe('for the second');
  await openRoom('first');
  await expect.poll(written).toBe('for the first');
  // The user continues in the empty last line, with an input method that replaces the typed letters.
  const session = await page.context().newCDPSession(page);
  await session.send('Input.imeSetComposition', { text: 'n', selectionStart: 1, selectionEnd: 1 });
  await session.send('Input.imeSetComposition', { text: 'に', selectionStart: 1, selectionEnd: 1 });
  await session.send('Input.insertText', { text: 'に' });
  expect(await written()).toBe('for the first\nに');
});
