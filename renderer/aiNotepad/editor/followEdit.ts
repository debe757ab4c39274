import type Quill from 'quill/core';

/** Makes a change that follows from the person's last edit: an undo takes both back together. */
export function followEdit({ history }: Quill, change: () => void): void {
  const { lastRecorded } = history;
  history.lastRecorded = Date.now();
  change();
  // Unless the change has ended the step.
  history.lastRecorded = Math.min(lastRecorded, history.lastRecorded);
}
