/*
 * Tests the branch of `sendForm` that uploads with `fetch` instead of `XMLHttpRequest`.
 */
import { expect, it, vi } from 'vitest';
import { sendForm } from './sendForm';

// Vitest moves this call above the imports, so `sendForm` already sees the browser build when it
// loads.
vi.mock('../../foundation/identity/buildKind', () => ({ isDesktopBuild: false }));

it('sends files from a browser tab without the website’s cookie', async () => {
  const send = vi.fn(async () => new Response('{}'));
  vi.stubGlobal('fetch', send);
  const form = new FormData();
  await sendForm({ method: 'POST', address: 'https://a/b', headers: {}, form, silenceMs: 55_000 });
  expect(send).toHaveBeenCalledExactlyOnceWith(
    'https://a/b',
    expect.objectContaining({ credentials: 'omit', body: form }),
  );
});
