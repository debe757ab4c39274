/*
 * Makes an application the desktop's default for links of a scheme, and tells whether it is. Both
 * functions build the entry name and MIME type with the same helpers, so the query can recognise
 * what the registration set.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { desktopEntry } from './loginItem';

/** Asks the desktop's own tool; false on a machine without one. */
function xdgMime(...values: string[]): string | null {
  try {
    // Blocks the caller for up to 3 seconds. A missing tool, a failing exit code and a timeout all
    // throw.
    return execFileSync('xdg-mime', values, { encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'], timeout: 3000 });
  } catch {
    return null;
  }
}

/**
 * `My App` becomes `my-app-link.desktop`.
 */
const entryName = (application: string) => `${application.replace(/\W+/g, '-').toLowerCase()}-link.desktop`;
const mimeType = (scheme: string) => `x-scheme-handler/${scheme}`;

export function isLinkHandler(application: string, scheme: string): boolean {
  return xdgMime('query', 'default', mimeType(scheme))?.trim() === entryName(application);
}

/** Makes links of a scheme open in the application. */
export function becomeLinkHandler(application: string, scheme: string, command: readonly string[]): boolean {
  const folder = join(process.env.XDG_DATA_HOME || join(homedir(), '.local/share'), 'applications');
  const file = join(folder, entryName(application));
  const entry = desktopEntry(application, [...command, '%u'], ['NoDisplay=true', `MimeType=${mimeType(scheme)};`]);
  try {
    mkdirSync(folder, { recursive: true });
    writeFileSync(file, entry);
  } catch {
    return false;
  }
  // Compares with null because the tool prints nothing on success, and an empty string is falsy.
  return xdgMime('default', entryName(application), mimeType(scheme)) !== null && existsSync(file);
}
