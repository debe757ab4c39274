// @ts-check
/** Installs the programs and packages that a new machine needs to build and run the client. */
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { accessSync, constants, existsSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { parseArgs } from 'node:util';

export const root = fileURLToPath(new URL('..', import.meta.url));

/** An error that the user can fix. Only its message is printed, without a stack trace. */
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
    // Shows only the first sentence of the error message of Node.js, because the rest is advice for programmers.
    const [sentence] = /** @type {Error} */ (error).message.split(/\. |\n/);
    throw new Complaint(`${sentence}. See the README for all options.`);
  }
}

/**
 * Folder with the translations of Debian's Chromium. It contains only English until the package `chromium-l10n` is
 * installed.
 */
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

/** Installs the npm packages, unless they were installed from the current lock file. */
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

/** Programs that tests need, with their Debian packages. */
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
 * Returns the Debian packages that are missing. A virtual display and sound card are only needed on machines without
 * real ones, and for tests.
 * @param {Needs} needs
 */
function missingPrograms({ display, sound = display, tests = false }) {
  const missing = [];
  if (!process.env.CHROMIUM_PATH && !chromiumNames.some(onPath)) {
    missing.push('chromium', 'chromium-l10n', 'fonts-noto-core', 'fonts-noto-cjk', 'fonts-noto-color-emoji');
  } else if (existsSync(join(chromiumTexts, 'en-US.pak')) && !existsSync(join(chromiumTexts, 'de.pak'))) {
    missing.push('chromium-l10n');
  }
  // The client cuts screen recordings with `ffmpeg`.
  if (!onPath('ffmpeg')) missing.push('ffmpeg');
  // The spell checker uses `hunspell`.
  if (!onPath('hunspell')) missing.push('hunspell', 'hunspell-en-us');
  // These programs generate speech for the mock server's sample meetings, and transcribe recordings.
  if (!onPath('flite')) missing.push('flite');
  if (!existsSync('/usr/share/pocketsphinx/model/en-us')) missing.push('python3-pocketsphinx', 'pocketsphinx-en-us');
  // The meeting assistant needs a sound server. Desktops already have PulseAudio or another sound server that supports
  // the same commands.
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

/**
 * Runs `apt-get`, and retries while another program uses it. A new machine is often still installing its own updates.
 * @param {string[]} args
 */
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
