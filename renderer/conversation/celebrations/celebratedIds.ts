const STORED = 'celebratedMessageIds';
const MOST_KEPT = 500;

/** Returns the IDs of messages whose effect was already played on this computer, so that none is played twice. */
export function loadCelebratedIds(): Set<string> {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(STORED) ?? '[]');
    return new Set(Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : []);
  } catch {
    return new Set();
  }
}

/** Saves the IDs of the latest messages whose effect was played, and returns them. */
export function saveCelebratedIds(ids: ReadonlySet<string>): Set<string> {
  const kept = [...ids].slice(-MOST_KEPT);
  try {
    localStorage.setItem(STORED, JSON.stringify(kept));
  } catch {
    // Local storage is full, so the IDs are lost when the page closes. At worst, an effect is played twice.
  }
  return new Set(kept);
}
