import { readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { replaceFileSync } from '../../common/host/replaceFile';
import { desktopEntry, entryId } from './desktopEntry';

const autostartFile = (configHome: string, name: string) => join(configHome, 'autostart', `${entryId(name)}.desktop`);

/** Adds the app to the desktop's autostart folder. Null removes it. */
export function writeLoginItem(configHome: string, name: string, command: readonly string[] | null): void {
  const file = autostartFile(configHome, name);
  if (!command) {
    rmSync(file, { force: true });
    return;
  }
  replaceFileSync(file, desktopEntry(name, command, { 'X-GNOME-Autostart-enabled': 'true' }));
}

/** False also when the user has switched the entry off. Desktops then keep the file and add a line to it. */
export function hasLoginItem(configHome: string, name: string): boolean {
  try {
    const entry = readFileSync(autostartFile(configHome, name), 'utf8');
    return !/^(Hidden=true|X-GNOME-Autostart-enabled=false)\s*$/m.test(entry);
  } catch {
    return false;
  }
}
