const STORED = 'apicache';

/** Returns a small response that was cached under this name. It is shown until the new response arrives. */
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
