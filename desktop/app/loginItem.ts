import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

export interface LoginItemSettings {
  openAtLogin?: boolean;
  path?: string;
  args?: string[];
}

const autostartFile = (configHome: string, name: string) =>
  join(configHome, 'autostart', `${name.replace(/\W+/g, '-').toLowerCase()}.desktop`);

/** An argument of a desktop entry, where some characters have a meaning of their own. */
const quoted = (part: string) => `"${part.replace(/(["`$\\])/g, '\\$1').replace(/%/g, '%%')}"`;

export function desktopEntry(name: string, command: readonly string[], lines: readonly string[] = []): string {
  const exec = command.map((part) => (part === '%u' ? part : quoted(part))).join(' ');
  return ['[Desktop Entry]', 'Type=Application', `Name=${name}`, `Exec=${exec}`, ...lines, ''].join('\n');
}

/** Start at login is an entry of the desktop's autostart folder. */
export function writeLoginItem(configHome: string, name: string, settings: LoginItemSettings, own: string[]): void {
  const file = autostartFile(configHome, name);
  if (!settings.openAtLogin) {
    rmSync(file, { force: true });
    return;
  }
  const command = settings.path ? [settings.path, ...(settings.args ?? [])] : [...own, ...(settings.args ?? [])];
  mkdirSync(join(configHome, 'autostart'), { recursive: true });
  writeFileSync(file, desktopEntry(name, command, ['X-GNOME-Autostart-enabled=true']));
}

export const hasLoginItem = (configHome: string, name: string): boolean => existsSync(autostartFile(configHome, name));
