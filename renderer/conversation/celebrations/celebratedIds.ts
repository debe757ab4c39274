const STORED = 'celebratedMessageIds';
const MOST_KEPT = 500;

/** The messages that were celebrated on this machine, so that none is celebrated twice. */
export function loadCelebratedIds(): Set<string> {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(STORED) ?? '[]');
    return new Set(Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : []);
  } catch {
    return new Set();
  }
}

/** Answers what is kept: the latest. */
export function saveCelebratedIds(ids: ReadonlySet<string>): Set<string> {
  const kept = [...ids].slice(-MOST_KEPT);
  try {
    localStorage.setItem(STORED, JSON.stringify(kept));
  } catch {
    // Without room for them, these messages may be celebrated once more.
  }
  return new Set(kept);
}
