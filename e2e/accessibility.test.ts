/*
 * Walks through the app in one signed-in session and checks two things at each stop: that controls
 * have accessible names, and that scripts can't scroll the page. It goes from the sign-in page to
 * a conversation, then through dialogs and apps, and finally to the windows that open separately.
 * Problems are collected under the name of the place and compared only at the end, so one run
 * reports them all.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { clickRow } from './clickRow';
import { sidePageOf, startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

/**
 * Must match the whole role, in upper or lower case. Roles outside this list, such as plain text,
 * may be unnamed.
 */
const NAMED =
  /^(button|checkbox|combobox|dialog|image|link|listbox|menuitem(checkbox|radio)?|progressbar|radio|searchbox|slider|spinbutton|switch|tab|textbox)$/i;

/** Returns the HTML of controls without an accessible name. */
async function withoutName(page: Page): Promise<string[]> {
  const session = await page.context().newCDPSession(page);
  const { nodes } = await session.send('Accessibility.getFullAXTree');
  // A name that consists only of spaces counts as missing.
  const unnamed = nodes.filter(
    ({ ignored, role, name }) => !ignored && NAMED.test(role?.value ?? '') && !name?.value?.trim(),
  );
  // Gives a list with one entry or none for each node, so that `flat` below drops the skipped
  // ones.
  const found = unnamed.map(async ({ role, backendDOMNodeId: backendNodeId }) => {
    // Reading an element fails if the page has removed it in the meantime. This error is ignored.
    const html = await session.send('DOM.getOuterHTML', { backendNodeId }).catch(() => null);
    // Icons don't need a name, because the button around them has one.
    return html && !html.outerHTML.startsWith('<svg') ? [`${role?.value}: ${html.outerHTML.slice(0, 200)}`] : [];
  });
  const all = (await Promise.all(found)).flat();
  await session.detach();
  return all;
}

/** True when scripts can scroll the whole page. This must be impossible, because the top of the app would disappear. */
const canBeMoved = (page: Page) =>
  page.evaluate(() => {
    // The paragraph starts at one and a half times the height of the viewport, so it can only come
    // into view if the page scrolls.
    const below = document.createElement('p');
    below.textContent = 'below';
    below.style.cssText = 'position: absolute; top: 150vh;';
    document.body.append(below);
    below.scrollIntoView();
    // Either of the two elements can be the one that scrolls, so both offsets are added.
    const moved = document.documentElement.scrollTop + document.body.scrollTop;
    below.remove();
    return moved > 0;
  });

it('every control has a name for screen readers, and the whole page never scrolls', async () => {
  const tenant = await newTenant();
  const client = await startClient(tenant);
  const { page } = client;
  const found: Record<string, string[]> = {};
  const moved: string[] = [];
  const hear = async (place: string, of = page) => {
    const unnamed = await withoutName(of);
    if (unnamed.length > 0) found[place] = unnamed;
    if (await canBeMoved(of)) moved.push(place);
  };
  await hear('sign-in');
  await signIn(page, tenant);
  await clickRow(page.locator('[data-chat-id]').first());
  await page.locator('#scrollbarchatitem article').first().waitFor();
  await hear('conversation');

  const dialogs = ['Create a poll', 'Schedule message', 'Add GIF', 'New message', 'Create a channel', 'Preferences'];
  for (const button of dialogs) {
    await page.getByRole('button', { name: button, exact: true }).first().click();
    await page.getByRole('dialog').waitFor();
    await hear(button);
    await page.keyboard.press('Escape');
    // The next dialog is opened only when this one is gone. Otherwise, the wait for a dialog could
    // find the old one.
    await page.getByRole('dialog').waitFor({ state: 'detached' });
  }

  // “Preferences” is left out because it was already checked among the dialogs.
  const apps = page.locator('[data-app-rail] [data-testid^="nav-"]').filter({ hasNotText: /Robin|Preferences/ });
  for (const app of await apps.all()) {
    await app.click();
    // Waits until this same button is marked as the current page, so that the previous app isn't
    // checked again.
    await app.and(page.locator('[aria-current="page"]')).waitFor();
    await page.locator('main:visible button').first().waitFor();
    await hear((await app.textContent()) ?? '');
  }

  await page.evaluate(() => {
    const size = { width: 40, height: 30 };
    const dataUrl = Object.assign(document.createElement('canvas'), size).toDataURL();
    const image = { ...size, dataUrl, capturedAt: '2026-01-05T09:00:00Z', scaleFactor: 1 };
    // The calls aren't awaited here. The loop below waits for each window instead.
    const captures = window.KV_API?.screencapture;
    void captures?.openImageEditor({ image, format: 'png', filenameTemplate: 'Named' });
    void captures?.openCaptureDialog({ kind: 'video-settings', requestId: 'named', screensAvailable: true });
    void captures?.showRecordingBar({ mode: 'fullscreen' });
  });
  for (const window of ['clips-editor/', 'capture-dialog/', 'recording-bar/']) {
    const side = await sidePageOf(client, window);
    await side.getByRole('button').last().waitFor();
    await hear(window, side);
  }
  expect(found).toEqual({});
  expect(moved).toEqual([]);
});
