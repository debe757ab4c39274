import { readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { replaceFileSync } from '../../common/host/replaceFile';
import { desktopEntry, entryId } from './desktopEntry';

const autostartFile = (configHome: string, name: string) => join(configHome, 'autostart', `${entryId(name)}.desktop`);

/** Start at login is an entry in the desktop's autostart folder; no command takes it away. */
export function writeLoginItem(configHome: string, name: string, command: readonly string[] | null): void {
  const file = autostartFile(configHome, name);
  if (!command) {
    rmSync(file, { force: true });
    return;
  }
  replaceFileSync(file, desktopEntry(name, command, { 'X-GNOME-Autostart-enabled': 'true' }));
}

/** Desktops switch an entry off by a line of its own and leave the file. */
export function hasLoginItem(configHome: string, name: string): boolean {
  try {
    const entry = readFileSync(autostartFile(configHome, name), 'utf8');
    return !/^(Hidden=true|X-GNOME-Autostart-enabled=false)\s*$/m.test(entry);
  } catch {
    return false;
  }
}
