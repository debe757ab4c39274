// @ts-check
/** Brings a fresh machine to where the client can be built and run: packages, a Chromium, a display. */
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { accessSync, constants, existsSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { parseArgs } from 'node:util';

export const root = fileURLToPath(new URL('..', import.meta.url));

/** What whoever runs a command can mend themselves: they read the sentence, without a stack. */
export class Complaint extends Error {}

process.on('uncaughtException', (error) => {
  console.error(error instanceof Complaint ? error.message : error);
  process.exit(1);
});

/** @template {import('node:util').ParseArgsConfig} Config @param {Config} config */
export function readOptions(config) {
  const swallowed = Object.keys(config.options ?? {}).find(
    (name) => `npm_config_${name.replace(/^no-/, '').replace('-', '_')}` in process.env,
  );
  if (swallowed)
    throw new Complaint(`npm took --${swallowed} for itself. Put options after two dashes: npm start -- …`);
  try {
    return parseArgs(config);
  } catch (error) {
    // What follows the first sentence is advice for other programs.
    const [sentence] = /** @type {Error} */ (error).message.split(/\. |\n/);
    throw new Complaint(`${sentence}. See the README for all options.`);
  }
}

/** Where Debian's Chromium has its own texts: with it come the English ones alone. */
const chromiumTexts = '/usr/lib/chromium/locales';
const chromiumNames = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome'];

/** @param {string} name */
function onPath(name) {
  return (process.env.PATH ?? '').split(delimiter).some((folder) => {
    try {
      accessSync(join(folder, name), constants.X_OK);
      return true;
    } catch {
      return false;
    }
  });
}

/** Installs the packages when the lock file is not the one that the installed ones came from. */
export function ensurePackages() {
  const installedFrom = join(root, 'node_modules/.installed-from');
  const lock = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  if (existsSync(installedFrom) && readFileSync(installedFrom, 'utf8') === lock) return;
  console.log('installing packages …');
  const done = spawnSync('npm', ['ci', '--loglevel=error'], {
    cwd: root,
    stdio: ['ignore', 'ignore', 'inherit'],
    shell: process.platform === 'win32',
  });
  if (done.status !== 0) throw new Complaint('The packages could not be installed (npm ci failed).');
  writeFileSync(installedFrom, lock);
}

/** @typedef {{ display: boolean, sound?: boolean, tests?: boolean }} Needs */

/** What tests look at windows and talk to services with: program and package. */
const testPrograms = {
  xprop: 'x11-utils',
  xdotool: 'xdotool',
  xrandr: 'x11-xserver-utils',
  wmctrl: 'wmctrl',
  xclip: 'xclip',
  'dbus-daemon': 'dbus',
  'xdg-open': 'xdg-utils',
  pgrep: 'procps',
};

/**
 * Debian packages for what is missing. A display and a sound card of our own are needed where there is none, and always for
 * tests.
 * @param {Needs} needs
 */
function missingPrograms({ display, sound = display, tests = false }) {
  const missing = [];
  if (!process.env.CHROMIUM_PATH && !chromiumNames.some(onPath)) {
    missing.push('chromium', 'chromium-l10n', 'fonts-noto-core', 'fonts-noto-cjk', 'fonts-noto-color-emoji');
  } else if (existsSync(join(chromiumTexts, 'en-US.pak')) && !existsSync(join(chromiumTexts, 'de.pak'))) {
    missing.push('chromium-l10n');
  }
  // Cuts recordings.
  if (!onPath('ffmpeg')) missing.push('ffmpeg');
  // Corrects what people write.
  if (!onPath('hunspell')) missing.push('hunspell', 'hunspell-en-us');
  // The stand-in company speaks sample meetings, and listens to recordings.
  if (!onPath('flite')) missing.push('flite');
  if (!existsSync('/usr/share/pocketsphinx/model/en-us')) missing.push('python3-pocketsphinx', 'pocketsphinx-en-us');
  // What the meeting assistant hears by. A desktop has it, or another that answers to the same commands.
  if (!onPath('pactl')) missing.push('pulseaudio-utils');
  if (sound && !onPath('pulseaudio')) missing.push('pulseaudio');
  if (display && !onPath('Xvfb')) missing.push('xvfb');
  if (display && !onPath('openbox')) missing.push('openbox');
  if (tests) missing.push(...Object.entries(testPrograms).flatMap(([name, source]) => (onPath(name) ? [] : [source])));
  return missing;
}

/** @param {Needs} needs */
export function ensurePrograms(needs) {
  if (process.platform !== 'linux') return;
  const missing = missingPrograms(needs);
  if (missing.length === 0) return;
  if (process.getuid?.() !== 0 || !onPath('apt-get')) {
    throw new Complaint(`Please install first: sudo apt-get install ${missing.join(' ')}`);
  }
  console.log(`installing ${missing.join(', ')} …`);
  aptGet('update');
  if (!aptGet('install', '-y', '--no-install-recommends', ...missing)) {
    throw new Complaint(`These could not be installed: ${missing.join(' ')}`);
  }
}

const APT_ATTEMPTS = 20;
const APT_PAUSE_MS = 6000;

/** A fresh machine is often still busy with its own updates, and holds the package manager meanwhile. @param {string[]} args */
function aptGet(...args) {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive', LC_ALL: 'C' };
  for (let attempt = 1; ; attempt += 1) {
    const { status, stderr } = spawnSync('apt-get', ['-qq', ...args], { env, stdio: ['ignore', 'ignore', 'pipe'] });
    if (status === 0) return true;
    const isBusy = /could not get lock|unable to (?:acquire|lock)/i.test(String(stderr));
    if (!isBusy || attempt === APT_ATTEMPTS) {
      process.stderr.write(stderr);
      return false;
    }
    if (attempt === 1) console.log('waiting for the package manager …');
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, APT_PAUSE_MS);
  }
}

export function hasDisplay() {
  return process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}
