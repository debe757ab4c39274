/*
 * Tests Mac detection without `process.platform`. The import follows the stubs, because the
 * constant is computed while the module loads.
 */
import { expect, it, vi } from 'vitest';

it('shortcuts use Cmd on a Mac, also in a browser tab, which has no host that knows the system', async () => {
  vi.stubGlobal('process', Object.create(process, { platform: { value: undefined } }));
  vi.stubGlobal('navigator', { platform: 'MacIntel' });
  const { isMacPlatform } = await import('./isMacPlatform');
  expect(isMacPlatform).toBe(true);
});
