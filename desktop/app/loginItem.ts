import { readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { replaceFileSync } from '../../common/host/replaceFile';
import { desktopEntry, entryId } from './desktopEntry';

const autostartFile = (configHome: string, name: string) => join(configHome, 'autostart', `${entryId(name)}.desktop`);

/** Adds the app to the programs that start when the user logs in. Removes it if the command is null. */
export function writeLoginItem(configHome: string, name: string, command: readonly string[] | null): void {
  const file = autostartFile(configHome, name);
  if (!command) {
    rmSync(file, { force: true });
    return;
  }
  replaceFileSync(file, desktopEntry(name, command, { 'X-GNOME-Autostart-enabled': 'true' }));
}

/**
 * True when the app starts at login. The desktop's settings can turn this off without deleting the autostart file, so
 * the file's content is checked.
 */
export function hasLoginItem(configHome: string, name: string): boolean {
  try {
    const entry = readFileSync(autostartFile(configHome, name), 'utf8');
    return !/^(Hidden=true|X-GNOME-Autostart-enabled=false)\s*$/m.test(entry);
  } catch {
    return false;
  }
}
