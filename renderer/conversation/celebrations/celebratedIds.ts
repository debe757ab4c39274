const STORED = 'celebratedMessageIds';
const MOST_KEPT = 500;

/** Returns the messages that this computer has already celebrated, so that none is celebrated twice. */
export function loadCelebratedIds(): Set<string> {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(STORED) ?? '[]');
    return new Set(Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : []);
  } catch {
    return new Set();
  }
}

/** Stores only the latest IDs and returns them. */
export function saveCelebratedIds(ids: ReadonlySet<string>): Set<string> {
  const kept = [...ids].slice(-MOST_KEPT);
  try {
    localStorage.setItem(STORED, JSON.stringify(kept));
  } catch {
    // The storage is full, so these messages may be celebrated again.
  }
  return new Set(kept);
}
