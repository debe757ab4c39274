import { type BrowserContext, chromium, type Page } from 'playwright-core';
import { expect, it, onTestFinished } from 'vitest';
import { findChromium } from '../desktop/windows/chromium/chromiumCommand';
import type { Tenant } from '../tenant/startTenant';
import { openChat } from './clickRow';
import { startClient } from './client';
import { homePageOf, signIn } from './signIn';
import { newTenant } from './tenant';

/** Starts a browser with an empty profile. Like Safari, it has no `requestIdleCallback`. */
async function startBrowser({ spkiHash }: Tenant): Promise<BrowserContext> {
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: ['--no-sandbox', `--ignore-certificate-errors-spki-list=${spkiHash}`],
  });
  onTestFinished(() => browser.close());
  const context = await browser.newContext();
  await context.addInitScript('delete window.requestIdleCallback; delete window.cancelIdleCallback;');
  return context;
}

/** Signs in on the company's website, even if someone else was signed in before. */
async function openSite(context: BrowserContext, { address, accounts }: Tenant, account = accounts[0]): Promise<Page> {
  await context.clearCookies();
  const site = await context.newPage();
  await site.goto(address);
  await site.getByLabel('Email').fill(account?.email ?? '');
  await site.getByLabel('Password').fill(account?.password ?? '');
  await site.getByRole('button', { name: 'Sign in' }).click();
  return site;
}

async function openTab(site: Page): Promise<Page> {
  const tab = site.waitForEvent('popup');
  await site.getByRole('button', { name: 'Open the chat' }).click();
  return tab;
}

const write = async (page: Page, text: string) => {
  await page.locator('#editableDiv').click();
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
};

it('the client runs in a browser tab that the company’s website opens, and returns to the website when the session ends', async () => {
  const tenant = await newTenant();
  const site = startBrowser(tenant).then((context) => openSite(context, tenant));
  const [tab, { page: client }] = await Promise.all([site.then(openTab), startClient(tenant)]);
  await Promise.all([homePageOf(tab), signIn(client, tenant, tenant.accounts[1])]);
  const uninvited = await tab.context().newPage();
  await uninvited.goto(tab.url());
  await uninvited.waitForURL(`${tenant.address}/`);
  const errors: string[] = [];
  tab.on('console', (line) => line.type() === 'error' && errors.push(line.text()));
  await Promise.all([openChat(tab, 'Lena Fischer'), openChat(client, 'Robin Hale')]);
  await write(tab, 'From the tab');
  await client.locator('article', { hasText: 'From the tab' }).waitFor();
  await write(client, 'From the desktop');
  await tab.locator('article', { hasText: 'From the desktop' }).waitFor();
  expect(errors).toEqual([]);

  // The tab can send messages even when its access token has expired, because the website has also given it a refresh
  // token.
  tenant.control.expireAccessTokens();
  await write(tab, 'Still here');
  await client.locator('article', { hasText: 'Still here' }).waitFor();

  tenant.control.expireAccessTokens();
  tenant.control.refuseRefresh({ status: 401, times: 20 });
  // The session has ended, so the tab returns to the website. `write` may fail because of this.
  write(tab, 'Nobody reads this').catch(() => {});
  await tab.waitForURL(`${tenant.address}/`);
});

it('keeps a user’s draft when someone else signs in and opens the chat in the same browser', async () => {
  const tenant = await newTenant();
  const [, lenasAccount] = tenant.accounts;
  const context = await startBrowser(tenant);
  const robin = await openTab(await openSite(context, tenant));
  await openChat(robin, 'Lena Fischer');
  await robin.locator('#editableDiv').click();
  await robin.keyboard.type('Only for Lena');
  await openTab(await openSite(context, tenant, lenasAccount));
  await robin.waitForURL(`${tenant.address}/`);
  // Robin's tab has returned to the website, where Lena is now signed in.
  const lena = await openTab(robin);
  await openChat(lena, 'Robin Hale');
  tenant.control.expireAccessTokens();
  await write(lena, 'It is me');
  await expect.poll(() => tenant.control.unreadCount({ of: 'Robin Hale', in: 'Lena Fischer' })).toBe(1);

  // Robin signs in on the website again. If Lena's tab is reloaded now, it must show the website instead of Robin's
  // account.
  const site = await openSite(context, tenant);
  tenant.control.expireAccessTokens();
  await lena.reload();
  await lena.waitForURL(`${tenant.address}/`);
  const back = await openTab(site);
  await openChat(back, 'Lena Fischer');
  await back.locator('#editableDiv', { hasText: 'Only for Lena' }).waitFor();
});
