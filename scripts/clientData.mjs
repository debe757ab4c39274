// @ts-check
import { createHash } from 'node:crypto';
import { mkdirSync, readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, join } from 'node:path';
import { root } from './machine.mjs';

const { productName } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));

function settingsFolder() {
  const { APPDATA, XDG_CONFIG_HOME } = process.env;
  if (process.platform === 'win32') return APPDATA || join(homedir(), 'AppData/Roaming');
  if (process.platform === 'darwin') return join(homedir(), 'Library/Application Support');
  return XDG_CONFIG_HOME || join(homedir(), '.config');
}

/**
 * Returns the folder for a client's data and log. Each clone of this project and each company has its own. Otherwise
 * the client would find the session of a user whom its server doesn't know.
 * @param {string} company
 */
export function clientData(company) {
  const clone = `${basename(root)}-${createHash('sha256').update(root).digest('hex').slice(0, 6)}`;
  // The folder's name has no spaces, because it is an argument of the program that opens links. Some desktops don't
  // support spaces in these arguments.
  const folder = join(settingsFolder(), `${productName}-${clone}-${company}`.replace(/[^\w.-]+/g, '-'));
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  return folder;
}
