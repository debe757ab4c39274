const STORED = 'apicache';

/** Returns a stored response, which the app uses until the server has sent a new one. */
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
