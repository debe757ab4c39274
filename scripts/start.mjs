// @ts-check
/**
 * `npm start`: installs missing programs, builds the client, and opens it on a local mock server.
 *
 *   --tenant=<address>    connect to this company's server instead of the mock server
 *   --join                open a second client for another user, on the mock server of a running `npm start`
 *   --rooms=<n>           give the first user this many chats
 *   --people=<n>          give the company this many people
 *   --notes=<n>           give the first user this many notes
 *   --events=<n>          add this many events to the first user's current month
 *   --debug-port=<n>      open Chromium's remote debugging port on the loopback address
 *   --no-build            run the existing build
 *   --electron            run on Electron, which is downloaded on first use (`npm run electron`)
 *   <link>                open this link in the running client
 */
import { spawn, spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { delimiter, join } from 'node:path';
import { claim, isClaimed } from './claim.mjs';
import { clientData } from './clientData.mjs';
import { Complaint, ensurePackages, ensurePrograms, hasDisplay, readOptions, root } from './machine.mjs';
import { displayResponds, startVirtualDisplay } from './virtualDisplay.mjs';

const {
  values: options,
  positionals: [link],
} = readOptions({
  allowPositionals: true,
  options: {
    tenant: { type: 'string' },
    join: { type: 'boolean' },
    rooms: { type: 'string' },
    people: { type: 'string' },
    notes: { type: 'string' },
    events: { type: 'string' },
    'debug-port': { type: 'string' },
    'no-build': { type: 'boolean' },
    electron: { type: 'boolean' },
  },
});

/** @typedef {{ port: number, spkiHash: string, ca: string, speechModels: Record<string, string>, accounts: Array<{ email: string, password: string, refusal?: string }> }} StandIn */

/**
 * Milliseconds after which a program that doesn't end is killed. This is long enough for the client to quit, even if it
 * must first kill a browser that hangs.
 */
const LONGEST_END_MS = 10_000;

const company = options.tenant ? hostOf(options.tenant) : 'stand-in';

/** @param {string} address */
function hostOf(address) {
  const url = address.replace(/^(?!https?:)/, 'https://');
  if (!URL.canParse(url)) throw new Complaint(`"${address}" is not a valid server address.`);
  return new URL(url).host;
}

/** @type {Array<() => unknown>} */
const endings = [];
let ending = false;

/**
 * Stops everything that was started, in reverse order, because the client needs its display until it has ended.
 * @param {number} code
 */
async function end(code) {
  if (ending) return;
  ending = true;
  for (const stop of endings.reverse()) await stop();
  process.exit(code);
}

/**
 * Starts a program of the build in its own process group, so that Ctrl+C only reaches this script. The script then
 * stops one program after the other. A program counts as ended when its output closes, because a client that restarts
 * itself exits earlier, and passes its output on to the new client.
 * @param {string[]} args
 * @param {NodeJS.ProcessEnv} env
 * @param {string} [executable]
 */
function startProgram(args, env, executable = process.execPath) {
  // The user has pressed Ctrl+C during an installation or a build, so nothing more is started.
  if (ending) process.exit();
  const program = spawn(executable, args, {
    cwd: root,
    env,
    detached: process.platform !== 'win32',
    stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
  });
  const ended = new Promise((resolve) => program.once('close', resolve));
  endings.push(() => {
    signalGroup(program, 'SIGTERM');
    // A program that hangs doesn't react to SIGTERM, so it is killed after `LONGEST_END_MS`.
    setTimeout(() => signalGroup(program, 'SIGKILL'), LONGEST_END_MS);
    return ended;
  });
  return program;
}

/** @param {import('node:child_process').ChildProcess} program @param {'SIGTERM' | 'SIGKILL'} signal */
function signalGroup(program, signal) {
  try {
    if (process.platform === 'win32' || !program.pid) program.kill(signal);
    else process.kill(-program.pid, signal);
  } catch {
    // An error means that the program has already ended.
  }
}

const cacheFolder = join(root, '.cache/tenant');

/**
 * File with the address and accounts of the running mock server. A second client reads it to connect to this server.
 */
const standInFile = join(cacheFolder, 'running.json');

/** @param {string} data @returns {Promise<StandIn>} */
async function startStandIn(data) {
  mkdirSync(cacheFolder, { recursive: true });
  // Uses the same port as at the last start, because a client that is still signed in has stored the server's address.
  const portFile = join(data, 'stand-in-port');
  const port = existsSync(portFile) ? readFileSync(portFile, 'utf8') : '';
  const args = [
    'dist/tenant/main.js',
    `--cache=${cacheFolder}`,
    ...(port ? [`--port=${port}`] : []),
    `--rooms=${options.rooms ?? 0}`,
    `--people=${options.people ?? 0}`,
    ...(options.notes ? [`--notes=${options.notes}`] : []),
    ...(options.events ? [`--events=${options.events}`] : []),
  ];
  const program = startProgram(args, process.env);
  program.stdout?.pipe(process.stdout);
  /** @type {StandIn} */
  const standIn = await new Promise((resolve, reject) => {
    program.once('message', resolve);
    program.once('exit', () => reject(new Error('The mock server did not start.')));
  });
  if (port && port !== String(standIn.port)) {
    console.log(`Another program is using port ${port}, so you have to sign in again.`);
  }
  writeFileSync(portFile, String(standIn.port));
  // Only the current user can read this file, because it contains passwords.
  writeFileSync(standInFile, JSON.stringify(standIn), { mode: 0o600 });
  endings.push(() => rmSync(standInFile, { force: true }));
  return standIn;
}

/** @returns {StandIn} */
function joinStandIn() {
  if (!existsSync(standInFile)) throw new Complaint('There is no mock server to join: run `npm start` first.');
  const standIn = JSON.parse(readFileSync(standInFile, 'utf8'));
  const [, second] = standIn.accounts.filter((/** @type {{ refusal?: string }} */ each) => !each.refusal);
  console.log(`email: ${second.email}\npassword: ${second.password}`);
  return standIn;
}

/**
 * Returns the environment for the client that `--join` opens. This client has its own settings and session, as if it
 * ran on another computer.
 */
function secondComputer() {
  const home = join(root, '.cache/second');
  mkdirSync(home, { recursive: true });
  return { HOME: home, XDG_CONFIG_HOME: join(home, '.config'), XDG_DATA_HOME: join(home, '.local/share') };
}

/**
 * Other services that the mock server replaces: the search for a company's server, the push service and the GIF search.
 */
const standInFor = ['*.discovery.example', '*.pusher.com', '*.klipy.com'];

/**
 * Returns the switches with which Chromium finds the mock server and accepts its certificate.
 * @param {StandIn} standIn
 */
function standInSwitches({ port, spkiHash }) {
  return [
    `--ignore-certificate-errors-spki-list=${spkiHash}`,
    `--host-resolver-rules=${standInFor.map((hosts) => `MAP ${hosts} 127.0.0.1:${port}`).join(',')}`,
  ];
}

/** Downloads Electron's binary when it is first needed, because `.npmrc` turns off the install scripts of packages. */
function fetchElectron() {
  const done = spawnSync(process.execPath, ['node_modules/electron/install.js'], { cwd: root, stdio: 'inherit' });
  if (done.status !== 0) throw new Error('Electron could not be fetched.');
  return /** @type {string} */ (createRequire(import.meta.url)('electron'));
}

/** @param {string[]} switches @param {NodeJS.ProcessEnv} env */
function startClient(switches, env) {
  const client = options.electron
    ? startProgram(['.', ...switches], env, fetchElectron())
    : startProgram(['dist/desktop/launch.js', '.', ...switches], env);
  client.stdout?.pipe(process.stdout);
  let hasShown = false;
  client.on('message', (message) => {
    if (message !== 'main-window-shown') return;
    hasShown = true;
    console.log('ready');
  });
  client.once('close', (code) => {
    if (!hasShown && !ending) console.error('The client quit before its window opened. Is another one still running?');
    end(code === 0 && hasShown ? 0 : code || 1);
  });
}

/** Opens a link as the operating system would: starts a second client, which passes the link to the first. */
async function handOver(/** @type {string} */ address) {
  if (!address.includes(':')) throw new Complaint(`"${address}" is neither an option nor a link.`);
  if (!(await isClaimed(company))) throw new Complaint('No client is running here to open the link.');
  const args = ['dist/desktop/launch.js', '.', `--data-folder=${clientData(company)}`, address];
  const { status } = spawnSync(process.execPath, args, { cwd: root, stdio: 'inherit' });
  process.exit(status ?? 1);
}

async function main() {
  if (link) await handOver(link);
  if (!(await claim(options.join ? 'second' : company))) {
    throw new Complaint(
      options.join
        ? 'A second client is already running here. Quit it first.'
        : 'A client is already running here. Quit it first, or open one for another user: npm start -- --join',
    );
  }
  ensurePackages();
  const ownDisplay = !hasDisplay();
  ensurePrograms({ display: ownDisplay });
  if (!(await displayResponds())) {
    throw new Complaint(
      `There is no display at DISPLAY=${process.env.DISPLAY}. Unset DISPLAY to use a virtual display.`,
    );
  }
  if (!options['no-build'] && !options.join) await import('./build.mjs');
  if (!existsSync(join(root, 'dist/desktop/launch.js'))) {
    throw new Complaint('There is no build yet. Leave out --no-build, or wait until `npm run dev` prints "built".');
  }

  const env = { ...process.env, ...(options.join && secondComputer()) };
  if (ownDisplay) {
    const virtual = await startVirtualDisplay();
    endings.push(virtual.stop);
    Object.assign(env, { DISPLAY: virtual.display, XAUTHORITY: process.env.XAUTHORITY });
    console.log(`no display found: using the virtual display ${virtual.display}`);
  }
  const { hasSound, startVirtualSound } = await import('./virtualSound.mjs');
  if (!hasSound()) {
    ensurePrograms({ display: ownDisplay, sound: true });
    const sound = await startVirtualSound();
    endings.push(sound.stop);
    Object.assign(env, sound.env);
    console.log(`no sound card found: using a virtual one, PULSE_SERVER=${sound.env.PULSE_SERVER}`);
  }
  /** @type {string[]} */
  const switches = [];
  const data = clientData(company);
  if (!options.join) {
    switches.push(`--data-folder=${data}`);
    console.log(`data: ${data}`);
  }
  if (!options.tenant) {
    const standIn = options.join ? joinStandIn() : await startStandIn(data);
    switches.push(...standInSwitches(standIn));
    // A virtual display has no desktop that could open links, but single sign-on must open a page in a browser. Our own
    // script opens it.
    if (ownDisplay) env.PATH = `${join(root, 'scripts/virtualDesktop')}${delimiter}${env.PATH}`;
    // Lets requests by the host itself, such as downloads, accept the mock server's certificate.
    env.NODE_EXTRA_CA_CERTS = join(cacheFolder, 'certificate.pem');
    writeFileSync(env.NODE_EXTRA_CA_CERTS, standIn.ca);
    env.STAND_IN_BROWSER = join(root, '.cache/browser');
    env.STAND_IN_KEY = standIn.spkiHash;
    Object.assign(env, standIn.speechModels);
  } else {
    console.log(`tenant: ${options.tenant}`);
    env.TENANT_DOMAIN = company;
  }
  if (options['debug-port']) switches.push(`--remote-debugging-port=${options['debug-port']}`);
  startClient(switches, env);
}

process.on('SIGINT', () => end(130));
process.on('SIGTERM', () => end(143));
// The system sends this signal when the terminal is closed.
process.on('SIGHUP', () => end(129));
main().catch((error) => {
  console.error(error instanceof Complaint ? error.message : error);
  end(1);
});
