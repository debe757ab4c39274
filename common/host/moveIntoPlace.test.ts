import { rename } from 'node:fs/promises';
import { expect, it, vi } from 'vitest';
import { replaceFile } from './replaceFile';

vi.mock('node:fs/promises', async (load) => ({
  ...(await load<typeof import('node:fs/promises')>()),
  writeFile: vi.fn(async () => {}),
  rename: vi.fn(async () => {}),
}));

it.each([
  ['win32', 'EPERM', 'saved'],
  ['win32', 'ENOSPC', 'ENOSPC'],
  ['linux', 'EPERM', 'EPERM'],
] as const)(
  'on %s, if the first two attempts to replace a file fail with %s, the result is: %s',
  async (platform, code, outcome) => {
    vi.spyOn(process, 'platform', 'get').mockReturnValue(platform);
    const refusal = Object.assign(new Error(code), { code });
    vi.mocked(rename).mockRejectedValueOnce(refusal).mockRejectedValueOnce(refusal);
    const saved = replaceFile('a', 'text').then(
      () => 'saved',
      (error: NodeJS.ErrnoException) => error.code,
    );
    expect(await saved).toBe(outcome);
    vi.mocked(rename).mockReset();
  },
);
