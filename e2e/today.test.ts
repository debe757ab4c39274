import { expect, it } from 'vitest';
import { companies } from '../tenant/seed';
import { startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

const [acme] = companies as [(typeof companies)[0]];
const company = { ...acme, apps: { ...acme.apps, home: true } };

it('lets go of a request once it is decided, here or elsewhere, and of no other one', async () => {
  const tenant = await newTenant([company]);
  const { page } = await startClient(tenant);
  await signIn(page, tenant);
  await page.getByTestId('nav-home').click();
  const rows = page.getByTestId('today').locator('[data-roving-row^="request:"]');
  const titles = () => rows.evaluateAll((shown) => shown.map((row) => row.getAttribute('aria-label')));
  await page.getByTestId('today').getByText('to decide').waitFor();
  const before = await titles();

  const ask = (subject: string) => tenant.control.askApproval({ from: 'Lena Fischer', of: 'Robin Hale', subject });
  const { card } = ask('A kettle');
  ask('A tent');
  ask('A lamp');
  await page.getByRole('button', { name: 'Refresh Today' }).click();
  await expect.poll(titles).toEqual(['A lamp', 'A tent', 'A kettle', ...before]);

  // The answer is lost, and the key pressed again.
  const lost = { status: 502, isCarriedOut: true };
  tenant.control.answerNext({ path: '/api/v1/home/waiting_on_you/decide', method: 'POST', ...lost });
  await page.getByRole('group', { name: 'A lamp' }).focus();
  await page.keyboard.press('a');
  await page.keyboard.press('a');
  await expect.poll(titles).toEqual(['A tent', 'A kettle', ...before]);
  await page.keyboard.press('a');
  await expect.poll(() => page.evaluate(() => document.activeElement?.getAttribute('aria-label'))).toBe('A tent');

  tenant.control.decideCard({ card, by: 'Lena Fischer', verdict: 'approve' });
  await expect.poll(titles).toEqual(['A tent', ...before]);
  expect(await page.getByTestId('today').getByRole('alert').count()).toBe(0);
});
