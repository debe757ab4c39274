/*
 * Sends one problem report from the help dialog, first while the mock server is down and again
 * once it is back. The fields are filled in only once, so the second attempt works with what the
 * form kept after the failure. The result is checked on the page and in the mock server's record
 * of uploads.
 */
import { expect, it } from 'vitest';
import { startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

it('sends a problem report with a screenshot and logs, and shows the number of the report', async () => {
  const tenant = await newTenant();
  const { page } = await startClient(tenant);
  await signIn(page, tenant);
  await page.getByRole('button', { name: 'Help & Support' }).click();
  await page.getByText('Report a problem…').click();
  const form = page.getByRole('dialog', { name: 'Help & Support' });
  await form.getByLabel('Include a screenshot of this window').check();
  // The preview must be there before the report is sent, because the screenshot is one of the
  // three files counted at the end.
  await form.getByAltText('Screenshot of the app window').waitFor();
  await form.getByLabel('What went wrong?').fill('The list stays empty');
  await form.getByLabel('Description').fill('It was there yesterday.');
  await form.getByRole('combobox', { name: 'How serious is it?' }).click();
  await page.getByRole('option', { name: 'Medium — I can work around it' }).click();

  // The form must keep its text when sending fails.
  await tenant.control.goDown({ kind: 503 });
  await form.getByRole('button', { name: 'Send' }).click();
  await form.getByRole('alert').waitFor();
  await tenant.control.comeBack();
  await form.getByRole('button', { name: 'Send' }).click();

  await page.getByText(/your report has been filed as CASE-/).waitFor();
  const uploads = tenant.control.received({ path: '/api/issue_reports/upload_file' });
  // An upload that was answered with an error such as the 503 doesn't count.
  const stored = uploads.filter(({ status }) => status < 300);
  // The report has three files: the screenshot, the logs, and the host's information about the window.
  expect(stored).toHaveLength(3);
});
