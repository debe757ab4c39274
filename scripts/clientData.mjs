// @ts-check
import { createHash } from 'node:crypto';
import { mkdirSync, readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, join } from 'node:path';
import { root } from './machine.mjs';

const { productName } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));

/** Where the system keeps applications' settings. */
function settingsFolder() {
  const { APPDATA, XDG_CONFIG_HOME } = process.env;
  if (process.platform === 'win32') return APPDATA || join(homedir(), 'AppData/Roaming');
  if (process.platform === 'darwin') return join(homedir(), 'Library/Application Support');
  return XDG_CONFIG_HOME || join(homedir(), '.config');
}

/**
 * What a client started from this folder keeps of one company, and its log. Another clone, or another company, has a folder
 * of its own: in a common one the client would find the session of somebody whom its server doesn't know.
 * @param {string} company
 */
export function clientData(company) {
  const clone = `${basename(root)}-${createHash('sha256').update(root).digest('hex').slice(0, 6)}`;
  // Without blanks: not every desktop can open a link with a program that has some among its arguments.
  const folder = join(settingsFolder(), `${productName}-${clone}-${company}`.replace(/[^\w.-]+/g, '-'));
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  return folder;
}
