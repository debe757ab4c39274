import { vi } from 'vitest';

/** Gives `vi.waitFor` more time. Its default of one second is too short on a machine that runs all tests at once. */
const waitFor = vi.waitFor;
vi.waitFor = (check, options) =>
  waitFor(check, { timeout: 25_000, ...(typeof options === 'number' ? { timeout: options } : options) });
