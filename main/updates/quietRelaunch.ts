import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';
import { getMainWindow } from '../startup/hostState';

const LONGEST_AGE_MS = 600_000;

const recordFile = () => join(app.getPath('userData'), 'quiet-relaunch.json');

/** Notes how the person had left the window, for a restart while nobody is there. Without it the window shows itself. */
export function writeQuietRelaunch(): void {
  const win = getMainWindow();
  const isHidden = !win?.isVisible() || (process.platform === 'darwin' && app.isHidden());
  const record = { at: Date.now(), hidden: isHidden, minimized: win?.isMinimized() ?? false };
  try {
    writeFileSync(recordFile(), JSON.stringify(record));
  } catch {
    // The update matters more.
  }
}

export function removeQuietRelaunch(): void {
  rmSync(recordFile(), { force: true });
}

/** How the window was left, when an update restarted the application a moment ago. It is told once. */
export function takeQuietRelaunch(now = Date.now()): { hidden: boolean; minimized: boolean } | null {
  try {
    const { at, hidden, minimized } = JSON.parse(readFileSync(recordFile(), 'utf8'));
    removeQuietRelaunch();
    const age = now - at;
    if (typeof at !== 'number' || age < 0 || age > LONGEST_AGE_MS || (!hidden && !minimized)) return null;
    return { hidden: hidden === true, minimized: minimized === true };
  } catch {
    return null;
  }
}
