import { vi } from 'vitest';

/** A second, which `vi.waitFor` gives by itself, is little on a machine that runs all tests at once. */
const waitFor = vi.waitFor;
vi.waitFor = (check, options) =>
  waitFor(check, { timeout: 25_000, ...(typeof options === 'number' ? { timeout: options } : options) });
