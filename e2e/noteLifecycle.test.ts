/*
 * Takes a single note through its whole life in one page, while a second account changes the same
 * note over HTTP to provoke conflicts with the user's cursor, selection and deletions. The steps
 * build on each other: later ones search for text that earlier ones have typed or patched in, so
 * they can't be reordered. Several checks shrink the window to the edge of an element, to see
 * whether popups and the cursor's line stay visible, and then restore the normal size for the next
 * step.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { companies } from '../tenant/seed';
import type { TenantAccount } from '../tenant/startTenant';
import { startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

const [acme] = companies as [(typeof companies)[0]];
const withNotepad = { ...acme, apps: { ...acme.apps, ai_notepad: true }, notebooks: [{ title: 'Plans' }], notes: [] };
const NOTES = '/api/v1/ai_notepad/meetings';

const WINDOW = { width: 1296, height: 810 };

/** True when neither the top nor the bottom of the element is outside the window. */
const isWhole = (element: Locator) =>
  element.evaluate((box) => {
    const { top, bottom } = box.getBoundingClientRect();
    return top >= 0 && bottom <= innerHeight;
  });

/** Resizes the window so that it ends directly below an element. */
async function endWindowBelow(page: Page, element: Locator): Promise<void> {
  // The bounding box is measured from the top of the viewport, so its lower edge is the new window
  // height. Rounding up keeps the element whole: with y 300.4 and height 24, the edge is at 324.4
  // and the window becomes 325 high.
  const { y = 0, height = 0 } = (await element.boundingBox()) ?? {};
  await page.setViewportSize({ ...WINDOW, height: Math.ceil(y + height) });
}

/**
 * Returns a function that sends requests as if they came from another device. The page sends them, because Node.js
 * can't find `.localhost` addresses on all systems.
 */
async function otherDeviceOf(page: Page, address: string, account: TenantAccount | undefined) {
  // The login call has no token yet and sends an empty one. The returned function then adds the
  // token from the login to each request, so every caller acts as the account it was created for,
  // whoever is signed in to the page.
  const ask = (method: string, path: string, body?: unknown, token = '') =>
    page.evaluate(async ([url, init]) => (await fetch(url, init)).json(), [
      `${address}${path}`,
      {
        method,
        headers: { 'content-type': 'application/json', authorization: `Bearer ${token}` },
        body: body === undefined ? undefined : JSON.stringify(body),
      },
    ] as const);
  const { email, password } = account ?? {};
  const { access_token: token } = await ask('POST', '/api/v1/auth/login', { email, password });
  return (method: string, path: string, body?: unknown) => ask(method, path, body, token);
}

it('a note can be written, shared, summarized, restored, deleted and recovered', async () => {
  const tenant = await newTenant([withNotepad]);
  const { page } = await startClient(tenant);
  await signIn(page, tenant);
  await page.getByTestId('nav-notepad').click();
  await page.getByTestId('notepad-new-note').click();
  const note = page.getByTestId('notepad-note');
  await note.getByRole('textbox', { name: 'Note' }).waitFor();
  await page.keyboard.type(
    'The fair in Munich\n- We decided to take the red tent\nNoah will book the hall\n\nSee you there',
  );
  const own = await otherDeviceOf(page, tenant.address, tenant.accounts[0]);
  // Finds the note as the most recently edited one and then loads it in full. Gives undefined
  // while the list is empty, which is why the first poll uses optional chaining: the typed text
  // may not have been saved yet.
  const stored = async () => {
    const { meetings } = await own('GET', `${NOTES}?sort=edited&page=1`);
    return meetings[0] && (await own('GET', `${NOTES}/${meetings[0].id}`)).meeting;
  };
  await expect.poll(async () => (await stored())?.notes_html).toContain('See you there');
  const { id, title } = await stored();
  expect(title).toBe('The fair in Munich');

  // Puts the cursor at the end of a line in the middle of the note, then leaves for the chats and
  // returns. Typing goes on without another click, so the words land in the right line only if the
  // note has regained both focus and cursor position.
  await note.getByText('Noah will book').click();
  await page.keyboard.press('End');
  await page.getByTestId('nav-chats').click();
  await page.getByTestId('nav-notepad').click();
  await note.getByText('Noah will book').waitFor();
  await page.keyboard.type(' on Monday');
  await note.getByText('Noah will book the hall on Monday').waitFor();

  // Leaves no room below the last line, so the link box must find a place where it fits
  // completely.
  await endWindowBelow(page, note.getByText('See you there'));
  await page.keyboard.press('Control+k');
  await expect.poll(() => isWhole(page.getByTestId('note-link-box'))).toBe(true);
  await page.keyboard.press('Escape');
  await page.setViewportSize(WINDOW);

  await page.getByTestId('notepad-share-button').click();
  const sharing = page.getByRole('dialog');
  await sharing.getByPlaceholder('Search by name or email…').fill('Lena');
  await page.getByRole('option', { name: 'Lena Fischer' }).click();
  await sharing.getByRole('combobox', { name: 'Role for new member' }).selectOption('Editor');
  await sharing.getByRole('button', { name: 'Add person' }).click();
  await sharing.getByRole('button', { name: 'Remove Lena Fischer' }).waitFor();
  await sharing.getByRole('button', { name: 'Done' }).click();

  const lena = tenant.accounts.find(({ email }) => email.startsWith('lena'));
  const asLena = await otherDeviceOf(page, tenant.address, lena);
  // The request carries the whole text of the note, so the colleague's version is made from the
  // stored one. Anything left out here would be missing from the note afterwards.
  const edited = (await stored()).notes_html.replace('See you there', 'I will bring the poles');
  await asLena('PATCH', `${NOTES}/${id}/notes`, { notes_html: edited });
  // When a colleague adds lines above the user's cursor, it must stay in view.
  const poles = note.getByText('I will bring the poles');
  await poles.click();
  await endWindowBelow(page, poles);
  // Given a string, replace changes only the first match. The two new paragraphs therefore land
  // before the first existing one, and push down the line with the cursor.
  await asLena('PATCH', `${NOTES}/${id}/notes`, {
    notes_html: edited.replace('<p>', '<p>Bring food</p><p>and tea</p><p>'),
  });
  await note.getByText('Bring food').waitFor();
  await expect.poll(() => isWhole(poles)).toBe(true);
  await page.setViewportSize(WINDOW);
  // When the selected text ends below the window, a colleague's change must not scroll the note.
  const food = note.getByText('Bring food');
  await food.click();
  await page.keyboard.press('Control+Shift+End');
  await endWindowBelow(page, food);
  const position = await food.boundingBox();
  // Reads the text again because the note now holds the two added lines. The older copy contains
  // no "and tea" to replace.
  const withFood = (await stored()).notes_html;
  await asLena('PATCH', `${NOTES}/${id}/notes`, { notes_html: withFood.replace('and tea', 'and coffee') });
  await note.getByText('and coffee').waitFor();
  expect(await food.boundingBox()).toEqual(position);
  await page.setViewportSize(WINDOW);
  // When the user deletes text that a colleague has just written, the text must not come back.
  await poles.click({ clickCount: 3 });
  await page.keyboard.press('Backspace');
  // Waits until the deletion has reached the server before looking at the page. At that point, the
  // colleague's text must be in neither place.
  await expect.poll(async () => (await stored()).notes_html).not.toContain('poles');
  expect(await note.getByText('poles').count()).toBe(0);

  await note.getByRole('button', { name: 'More actions' }).click();
  await page.getByRole('menuitem', { name: 'Convert to meeting note' }).click();

  // Waits until the AI has created the summary.
  await note.getByText('Preview and post').waitFor();
  const writtenUp = note.getByRole('textbox', { name: 'Meeting notes' });
  await writtenUp.getByText('We decided to take the red tent').last().click();
  await page.keyboard.press('End');
  await page.keyboard.type(', not the blue one');
  // Waits for the save before opening the version history, so that the edit which Restore has to
  // undo is already stored.
  await note.getByText('Saved', { exact: true }).waitFor();
  await note.getByRole('button', { name: 'Version history' }).click();
  await page.getByRole('button', { name: 'Restore' }).click();
  await expect.poll(() => writtenUp.innerText()).not.toContain('not the blue one');

  await note.getByRole('button', { name: 'Add action item' }).click();
  const assignee = note.getByRole('combobox', { name: 'Assignee' });
  // Here the list of suggestions has no room under its field. The form is cancelled afterwards and
  // opened afresh at the normal window size.
  await endWindowBelow(page, assignee);
  await assignee.fill('a');
  await page.getByRole('option').first().waitFor();
  await expect.poll(() => isWhole(page.getByRole('listbox'))).toBe(true);
  await note.getByRole('button', { name: 'Cancel' }).click();
  await page.setViewportSize(WINDOW);
  await note.getByRole('button', { name: 'Add action item' }).click();
  // The user types the second action item while the first one is still being saved.
  await page.keyboard.type('Ask for chairs\nAsk for tables\n');
  // The exact match ensures that each line has become an item of its own, and not one item that
  // contains both texts.
  for (const item of ['Ask for chairs', 'Ask for tables'])
    await note.getByTestId('action-item').getByText(item, { exact: true }).waitFor();

  await note.getByRole('button', { name: 'More actions' }).click();
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  await page.getByRole('button', { name: 'Undo' }).click();
  // After Undo, the latest edited note must have the same id as before: the note itself has to
  // return, not a copy. The list can be empty until then.
  await expect.poll(async () => (await stored())?.id).toBe(id);
});
