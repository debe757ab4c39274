// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { expect, it, vi } from 'vitest';
import { settle } from '../testing/settle';

/** A page that begins with what the browser had brought to the disk of its simple storage. */
async function openPage(onDisk: Record<string, string>) {
  localStorage.clear();
  for (const [key, value] of Object.entries(onDisk)) localStorage.setItem(key, value);
  vi.resetModules();
  return (await import('./lastingStorage')).lastingStorage;
}

it('has after a kill what was written last, and not what was removed', async () => {
  const first = await openPage({});
  await first.restored();
  first.setItem('reply', 'Yes');
  first.setItem('reply', 'Yes, at nine');
  first.setItem('sent', 'Hello');
  first.removeItem('sent');
  // The next page asks once this is done, as the databases of one application do.
  await settle();

  const second = await openPage({ reply: 'Yes', sent: 'Hello', other: 'x' });
  second.setItem('new', 'a');
  await second.restored();
  expect({ ...localStorage }).toEqual({ reply: 'Yes, at nine', other: 'x', new: 'a' });
});

it('lets what is written now stand against what an earlier page left', async () => {
  const page = await openPage({ reply: 'Yes' });
  page.setItem('reply', 'No');
  await page.restored();
  expect(page.getItem('reply')).toBe('No');
});
