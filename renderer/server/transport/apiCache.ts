const STORED = 'apicache';

/** Returns a small cached response by its name. It is shown until the new one arrives. */
export function readApiCache(name: string): unknown {
  return JSON.parse(localStorage.getItem(STORED) ?? '{}')?.[name] ?? null;
}

export function writeApiCache(name: string, value: unknown): boolean {
  try {
    const cache = JSON.parse(localStorage.getItem(STORED) ?? '{}') ?? {};
    localStorage.setItem(STORED, JSON.stringify({ ...cache, [name]: value }));
    return true;
  } catch {
    return false;
  }
}
