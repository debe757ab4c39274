// @ts-check
/**
 * `npm start`: installs what is missing, builds, starts the stand-in tenant and opens the client on it.
 *
 *   --tenant=<address>    use this tenant and start no stand-in
 *   --join                open a second client, for another person, on the stand-in that another `npm start` runs
 *   --rooms=<n>           let the first person of the stand-in have that many rooms
 *   --people=<n>          let the stand-in's company have that many people
 *   --notes=<n>           let its first person have that many notes
 *   --events=<n>          let their present month hold that many more events
 *   --debug-port=<n>      open Chromium's debugging port on the loopback address
 *   --no-build            run what is built
 *   --electron            run on Electron's own binary, fetched at first use (`npm run electron`)
 *   <link>                hand this link over to the client that runs
 */
import { spawn, spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { delimiter, join } from 'node:path';
import { claim, isClaimed } from './claim.mjs';
import { clientData } from './clientData.mjs';
import { Complaint, ensurePackages, ensurePrograms, hasDisplay, readOptions, root } from './machine.mjs';
import { displayAnswers, startVirtualDisplay } from './virtualDisplay.mjs';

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

/** Longer than a client takes that ends in order, even when it has to end a browser that hangs. */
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

/** Ends what was started, newest first: the client needs its display until it has gone. @param {number} code */
async function end(code) {
  if (ending) return;
  ending = true;
  for (const stop of endings.reverse()) await stop();
  process.exit(code);
}

/**
 * A program of the build. Its own process group lets Ctrl+C reach us alone, so that the client can quit in order. A
 * client that restarts itself goes on in that group with the same output: only when this closes has it ended.
 * @param {string[]} args @param {NodeJS.ProcessEnv} env @param {string} [executable]
 */
function startProgram(args, env, executable = process.execPath) {
  // Asked to end while something was still being installed or built.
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
    // A program that hangs doesn't hear the first signal.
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
    // The program has ended by itself.
  }
}

const cacheFolder = join(root, '.cache/tenant');

/** What the running stand-in has told, for a second client. */
const standInFile = join(cacheFolder, 'running.json');

/** @param {string} data @returns {Promise<StandIn>} */
async function startStandIn(data) {
  mkdirSync(cacheFolder, { recursive: true });
  // A client that is signed in looks for the company where it was.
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
    program.once('exit', () => reject(new Error('The stand-in tenant did not start.')));
  });
  if (port && port !== String(standIn.port)) {
    console.log(`Another program is using port ${port}, so you have to sign in again.`);
  }
  writeFileSync(portFile, String(standIn.port));
  // The file names passwords, though only invented ones.
  writeFileSync(standInFile, JSON.stringify(standIn), { mode: 0o600 });
  endings.push(() => rmSync(standInFile, { force: true }));
  return standIn;
}

/** @returns {StandIn} */
function joinStandIn() {
  if (!existsSync(standInFile)) throw new Complaint('There is no company to join: run `npm start` first.');
  const standIn = JSON.parse(readFileSync(standInFile, 'utf8'));
  const [, second] = standIn.accounts.filter((/** @type {{ refusal?: string }} */ each) => !each.refusal);
  console.log(`email: ${second.email}\npassword: ${second.password}`);
  return standIn;
}

/** A second client is a second computer: it has its own settings, session and single instance. */
function secondComputer() {
  const home = join(root, '.cache/second');
  mkdirSync(home, { recursive: true });
  return { HOME: home, XDG_CONFIG_HOME: join(home, '.config'), XDG_DATA_HOME: join(home, '.local/share') };
}

/** The services beside the tenant: the one that finds companies, the push service, and the one of moving pictures. */
const standInFor = ['*.discovery.example', '*.pusher.com', '*.klipy.com'];

/**
 * The stand-in's certificate is its own.
 * @param {StandIn} standIn
 */
function standInSwitches({ port, spkiHash }) {
  return [
    `--ignore-certificate-errors-spki-list=${spkiHash}`,
    `--host-resolver-rules=${standInFor.map((hosts) => `MAP ${hosts} 127.0.0.1:${port}`).join(',')}`,
  ];
}

/** Packages may run no install scripts here, so Electron's binary comes when it is asked for. */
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

/** As the desktop does it with a link that somebody clicks: it starts the client again, which gives it to the running one. */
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
  if (!(await displayAnswers())) {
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
    // A virtual display has no desktop that would open links: our own opener does, as the single sign-on needs it.
    if (ownDisplay) env.PATH = `${join(root, 'scripts/virtualDesktop')}${delimiter}${env.PATH}`;
    // The host's own requests, such as downloads, know the certificate by this.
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
// The terminal was closed.
process.on('SIGHUP', () => end(129));
main().catch((error) => {
  console.error(error instanceof Complaint ? error.message : error);
  end(1);
});
