import type Quill from 'quill/core';

/** Makes a change that follows from the user's last edit. One undo reverts both. */
export function followEdit({ history }: Quill, change: () => void): void {
  const { lastRecorded } = history;
  history.lastRecorded = Date.now();
  change();
  // If the change has called `cutoff()`, `lastRecorded` is 0. It must stay 0, so that the next edit becomes an undo
  // step of its own.
  history.lastRecorded = Math.min(lastRecorded, history.lastRecorded);
}
