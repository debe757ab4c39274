import { chromium, type Page } from 'playwright-core';
import { expect, it, onTestFinished } from 'vitest';
import { findChromium } from '../desktop/windows/chromium/chromiumCommand';
import type { Tenant } from '../tenant/startTenant';
import { startClient } from './client';
import { homePageOf, signIn } from './signIn';
import { newTenant } from './tenant';

/** Opens the chat as people do: from their company's site, in a browser that knows nothing of the client. */
async function openTab({ address, accounts: [account], spkiHash }: Tenant): Promise<Page> {
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: ['--no-sandbox', `--ignore-certificate-errors-spki-list=${spkiHash}`],
  });
  onTestFinished(() => browser.close());
  const context = await browser.newContext();
  const site = await context.newPage();
  await site.goto(address);
  await site.getByLabel('Email').fill(account?.email ?? '');
  await site.getByLabel('Password').fill(account?.password ?? '');
  await site.getByRole('button', { name: 'Sign in' }).click();
  const tab = site.waitForEvent('popup');
  await site.getByRole('button', { name: 'Open the chat' }).click();
  return tab;
}

const write = async (page: Page, text: string) => {
  await page.locator('#editableDiv').click();
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
};

it('runs in a browser tab that the company’s site opens, and goes back there when the session ends', async () => {
  const tenant = await newTenant();
  const [tab, { page: client }] = await Promise.all([openTab(tenant), startClient(tenant)]);
  await Promise.all([homePageOf(tab), signIn(client, tenant, tenant.accounts[1])]);
  const uninvited = await tab.context().newPage();
  await uninvited.goto(tab.url());
  await uninvited.waitForURL(`${tenant.address}/`);
  const errors: string[] = [];
  tab.on('console', (line) => line.type() === 'error' && errors.push(line.text()));
  const openChat = (page: Page, name: string) =>
    page
      .locator('[data-chat-id]')
      .filter({ has: page.getByText(name, { exact: true }) })
      .click();
  await Promise.all([openChat(tab, 'Lena Fischer'), openChat(client, 'Robin Hale')]);
  await write(tab, 'From the tab');
  await client.locator('article', { hasText: 'From the tab' }).waitFor();
  await write(client, 'From the desktop');
  await tab.locator('article', { hasText: 'From the desktop' }).waitFor();
  expect(errors).toEqual([]);

  // The site has left the tab what renews its session.
  tenant.control.expireAccessTokens();
  await write(tab, 'Still here');
  await client.locator('article', { hasText: 'Still here' }).waitFor();

  tenant.control.expireAccessTokens();
  tenant.control.refuseRefresh({ status: 401, times: 20 });
  await write(tab, 'Nobody reads this');
  await tab.waitForURL(`${tenant.address}/`);
});
