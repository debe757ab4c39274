/*
 * Covers the ways into and out of an account: a password, single sign-on, a link with a code, and
 * an expired session. Each test has its own mock server, whose faults are set through
 * tenant.control. Where a test restarts the client, both calls of startClient get the same
 * installation, because this is what carries data from one run to the next.
 */
import { expect, it } from 'vitest';
import { trustTenantCertificate } from '../tenant/testing/trustTenantCertificate';
import { type Client, newInstallation, sidePageOf, startClient } from './client';
import { findCompany, homePageOf, signIn } from './signIn';
import { newTenant } from './tenant';

it('signs in with a password, stays signed in after a restart, and signs out', async () => {
  const tenant = await newTenant();
  const installation = newInstallation();
  const first = await startClient(tenant, installation);
  await findCompany(first.page, tenant);
  await first.page.getByText('Email or User ID, and password').click();
  // The form stays open after a wrong password, so only the password is filled in again below.
  await first.page.getByPlaceholder('Password').fill('wrong');
  await first.page.getByRole('button', { name: 'Sign In', exact: true }).click();
  await first.page.getByText('Login id or password you entered is incorrect.').waitFor();
  await first.page.getByPlaceholder('Password').fill(tenant.accounts[0]?.password ?? '');
  await first.page.getByRole('button', { name: 'Sign In', exact: true }).click();
  await homePageOf(first.page);
  await first.page.getByTestId('nav-account').getByText('Robin').waitFor();
  await first.quit();

  // Although the server can't be reached, the client starts with the user's data from the last session.
  await tenant.control.goDown({ kind: 'refused' });
  const second = await startClient(tenant, installation);
  await homePageOf(second.page);
  await second.page.getByTestId('nav-account').getByText('Robin').waitFor();
  await tenant.control.comeBack();

  await second.page.getByTestId('nav-account').click();
  await second.page.getByRole('button', { name: 'Sign out' }).click();
  await second.page.getByText('Not your company?').waitFor();
  // Spreading localStorage copies its entries into a plain object, so the search for the name
  // covers the keys and values together.
  const kept = await second.page.evaluate(() => JSON.stringify({ ...localStorage }));
  expect(kept).not.toContain('Robin');
});

it('signs in through the company’s single sign-on, which opens in the browser', async () => {
  const tenant = await newTenant();
  const installation = newInstallation();
  const { page } = await startClient(tenant, installation);
  await findCompany(page, tenant);
  await page.getByRole('button', { name: 'Continue with Acme Directory' }).click();
  await page.getByText('Finishing sign-in in your browser').waitFor();

  // The test process plays the part of the browser and makes the two requests below itself. The
  // trust in the certificate is needed until the second one is answered.
  const letGo = trustTenantCertificate(tenant);
  // The poll only waits until one address was opened. The list is then read again to get the
  // address itself.
  const [address = ''] = await expect
    .poll(installation.openedAddresses)
    .toHaveLength(1)
    .then(installation.openedAddresses);
  // The form isn't rendered, so its values are taken from the HTML: the attempt, and the first
  // account with a numeric value.
  const form = await (await fetch(address)).text();
  const attempt = /name="attempt" value="([^"]+)"/.exec(form)?.[1] ?? '';
  const account = /<option value="(\d+)"/.exec(form)?.[1] ?? '';
  // The path starts with a slash, so it replaces the path and query of the opened address and
  // keeps its origin.
  const response = await fetch(new URL('/sso/authorize', address), {
    method: 'POST',
    body: new URLSearchParams({ attempt, account, answer: 'continue' }),
  });
  letGo();
  expect(await response.text()).toContain('You&#39;re signed in');
  await homePageOf(page);
});

it('a user who signs in with a link must enter a code, even if the client was restarted in between', async () => {
  const tenant = await newTenant();
  const installation = newInstallation();
  // Opens the link in the running client, confirms the dialog, and returns the page that asks for
  // the code. It doesn't enter the code, so the caller decides whether the sign-in is completed.
  const openStep = async (client: Client) => {
    await client.startAgain(tenant.signInLink);
    await client.page.getByRole('dialog').getByRole('button', { name: 'Sign in' }).click();
    return sidePageOf(client, '/users/second_step');
  };
  const first = await startClient(tenant, installation);
  await findCompany(first.page, tenant);
  await openStep(first);
  // The client quits before a code was entered. After the restart it must still ask for a sign-in,
  // and opening the link again must lead to the code once more.
  await first.quit();

  const second = await startClient(tenant, installation);
  await second.page.getByText('Not your company?').waitFor();
  const step = await openStep(second);
  await step.getByLabel('Code').fill('246810');
  await step.getByRole('button', { name: 'Continue' }).click({ noWaitAfter: true });
  await homePageOf(second.page);
  await second.page.getByTestId('nav-account').getByText('Noah').waitFor();
});

it('when the session expires, the client shows a message, and the user doesn’t have to enter the company again', async () => {
  const tenant = await newTenant();
  const { page } = await startClient(tenant);
  await signIn(page, tenant);
  // Both ways to a valid token are closed before the connections are dropped. In another order,
  // the client could reconnect before it notices anything.
  tenant.control.expireAccessTokens();
  tenant.control.refuseRefresh({ status: 401, times: 20 });
  // To reconnect, the client needs a valid token, so it notices that the session has ended.
  tenant.control.dropPushConnections();
  await page.getByText('Your session expired. Sign in again to continue').waitFor();
  await page.getByText('Acme Outdoor').waitFor();
});
