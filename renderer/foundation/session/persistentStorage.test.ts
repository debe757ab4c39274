// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { expect, it, vi } from 'vitest';
import { settle } from '../testing/settle';

/** Opens a page after a restart, with the values that the browser had saved to the disk. */
async function openPage(onDisk: Record<string, string>) {
  localStorage.clear();
  for (const [key, value] of Object.entries(onDisk)) localStorage.setItem(key, value);
  vi.resetModules();
  return (await import('./persistentStorage')).persistentStorage;
}

it('after the app was killed, restores the latest texts, but not those that were already removed', async () => {
  const first = await openPage({});
  await first.restored();
  first.setItem('reply', 'Yes');
  first.setItem('reply', 'Yes, at nine');
  first.setItem('sent', 'Hello');
  first.removeItem('sent');
  // Waits until all values are in the database, from which the restarted page restores them.
  await settle();

  const second = await openPage({ reply: 'Yes', sent: 'Hello', other: 'x' });
  second.setItem('new', 'a');
  await second.restored();
  expect({ ...localStorage }).toEqual({ reply: 'Yes, at nine', other: 'x', new: 'a' });
});

it('a text that the user has written since the restart is not replaced by the older stored one', async () => {
  const page = await openPage({ reply: 'Yes' });
  page.setItem('reply', 'No');
  await page.restored();
  expect(page.getItem('reply')).toBe('No');
});
