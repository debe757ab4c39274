const STORED = 'celebratedMessageIds';
const MOST_KEPT = 500;

/** Returns the IDs of the messages whose celebration effect was already played or skipped on this computer. */
export function loadCelebratedIds(): Set<string> {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(STORED) ?? '[]');
    return new Set(Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : []);
  } catch {
    return new Set();
  }
}

/** Saves the IDs that were added last, and returns them. Older IDs are dropped. */
export function saveCelebratedIds(ids: ReadonlySet<string>): Set<string> {
  const kept = [...ids].slice(-MOST_KEPT);
  try {
    localStorage.setItem(STORED, JSON.stringify(kept));
  } catch {
    // Local storage is full, so the IDs are lost when the app closes. At worst, an effect is played twice.
  }
  return new Set(kept);
}
