import type Quill from 'quill/core';

/** Makes a change that follows from the user's last edit. One undo reverts both. */
export function withinLastUndoStep({ history }: Quill, change: () => void): void {
  const { lastRecorded } = history;
  history.lastRecorded = Date.now();
  change();
  // Quill's `cutoff()` sets `lastRecorded` to 0, so that the next edit becomes an undo step of its own. If `change` has
  // called `cutoff()`, the 0 must stay.
  history.lastRecorded = Math.min(lastRecorded, history.lastRecorded);
}
