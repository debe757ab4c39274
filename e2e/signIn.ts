/*
 * Signs in through the user interface: the email finds the company, the password follows, and the
 * account entry in the navigation shows that the home page is there. After a sign-out the client
 * still knows the company, so enterPassword can be used alone.
 */
import type { Page } from 'playwright-core';
import type { Tenant } from '../tenant/startTenant';

/**
 * Without an account, the first one of the tenant is used.
 */
export async function findCompany(page: Page, { accounts: [first] }: Tenant, account = first): Promise<void> {
  await page.getByLabel('Work email').fill(account?.email ?? '');
  await page.getByRole('button', { name: 'Continue', exact: true }).click();
  await page.getByText('Not your company?').waitFor();
}

export async function signIn(page: Page, tenant: Tenant, account = tenant.accounts[0]): Promise<void> {
  await findCompany(page, tenant, account);
  await enterPassword(page, account);
}

/** Signs in when the company is already known. */
export async function enterPassword(page: Page, account: Tenant['accounts'][number] | undefined): Promise<void> {
  await page.getByText('Email or User ID, and password').click();
  await page.getByPlaceholder('Password').fill(account?.password ?? '');
  await page.getByRole('button', { name: 'Sign In', exact: true }).click();
  await homePageOf(page);
}

export const homePageOf = (page: Page): Promise<void> => page.getByTestId('nav-account').waitFor();
