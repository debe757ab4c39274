// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { copyWithToast } from './copyWithToast';

/**
 * Vitest moves `vi.mock` above the imports, so the array that the mock uses must be hoisted too.
 */
const toasts: unknown[] = vi.hoisted(() => []);
vi.mock('./showToast', () => ({ showToast: (...toast: unknown[]) => toasts.push(toast) }));
vi.mock('../identity/appIdentity', () => ({ isDesktopBuild: false }));

it('shows whether a link could be copied', async () => {
  // Only the first call rejects. Later calls return undefined, which counts as a successful copy.
  const writeText = vi.fn().mockRejectedValueOnce(new DOMException('Document is not focused.', 'NotAllowedError'));
  vi.stubGlobal('navigator', { clipboard: { writeText } });
  expect(await copyWithToast('https://a/b', 'chat_link_copied')).toBe(false);
  expect(await copyWithToast('https://a/b', 'chat_link_copied')).toBe(true);
  expect(toasts).toEqual([
    ['copy_failed', 'error'],
    ['chat_link_copied', 'success'],
  ]);
});
