import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';
import { getMainWindow } from '../startup/hostState';

const LONGEST_AGE_MS = 600_000;

const recordFile = () => join(app.getPath('userData'), 'quiet-relaunch.json');

/**
 * Saves in a file whether the main window is hidden or minimised, before an update restarts the app while the user is
 * away. Otherwise, the window would appear after the restart.
 */
export function writeQuietRelaunch(): void {
  const win = getMainWindow();
  const isHidden = !win?.isVisible() || (process.platform === 'darwin' && app.isHidden());
  const record = { at: Date.now(), hidden: isHidden, minimized: win?.isMinimized() ?? false };
  try {
    writeFileSync(recordFile(), JSON.stringify(record));
  } catch {
    // If the file can't be written, the update continues, and the window just appears after the restart.
  }
}

export function removeQuietRelaunch(): void {
  rmSync(recordFile(), { force: true });
}

/**
 * Returns whether the main window was hidden or minimised before an update restarted the app. Null when the window was
 * visible, or when the restart was more than ten minutes ago.
 */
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
