import { type ChildProcess, spawn } from 'node:child_process';
import { chmodSync, existsSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium, type Page } from 'playwright-core';
import { onTestFinished } from 'vitest';
import { startVirtualDisplay } from '../scripts/virtualDisplay.mjs';
import type { Tenant } from '../tenant/startTenant';

const root = fileURLToPath(new URL('..', import.meta.url));
const results = join(root, 'test-results');
/** For a window to open, and for whatever is looked for in it: a busy machine needs a good part of it. */
const PATIENCE_MS = 60_000;

/** What one installation keeps between its starts. */
interface Installation {
  folder: string;
  /** The addresses that the client has opened in the browser. */
  openedAddresses: () => string[];
}

/** A person's computer on which the client has never run. */
export function newInstallation(): Installation {
  const folder = mkdtempSync(join(tmpdir(), 'client-'));
  const opened = join(folder, 'opened-addresses');
  const programs = join(folder, 'bin');
  mkdirSync(programs);
  // Stands in for the desktop's own way to open an address.
  const opener = join(programs, 'xdg-open');
  writeFileSync(opener, `#!/bin/sh\necho "$1" >> '${opened}'\n`);
  chmodSync(opener, 0o755);
  return {
    folder,
    openedAddresses: () => (existsSync(opened) ? readFileSync(opened, 'utf8').trim().split('\n') : []),
  };
}

export interface Client {
  /** `page.reload()` would count as closing the window; `location.reload()` in the page loads it anew. */
  page: Page;
  program: ChildProcess;
  display: string;
  /** The installation's, which every process of the client names. */
  folder: string;
  /** Starts the application again while it runs, as a person does who can't find it. */
  startAgain: (...args: string[]) => Promise<void>;
  /** Ends it the way the system does, and waits until it has gone. */
  quit: () => Promise<void>;
  /** The window's page, also after it was loaded anew. */
  findPage: () => Promise<Page>;
}

const exitOf = (program: ChildProcess) =>
  new Promise<void>((resolve) => {
    if (program.exitCode !== null || program.signalCode !== null) resolve();
    else program.once('exit', () => resolve());
  });

export function freePort(): Promise<number> {
  return new Promise((resolve) => {
    const server = createServer().listen(0, '127.0.0.1', () => {
      const { port } = server.address() as { port: number };
      server.close(() => resolve(port));
    });
  });
}

/** A connection doesn't follow a page over its crash: only a new one finds what has taken its place. */
async function mainPageOf(debugPort: number): Promise<Page> {
  const deadline = Date.now() + PATIENCE_MS;
  while (Date.now() < deadline) {
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${debugPort}`);
    const pages = browser.contexts().flatMap((context) => context.pages());
    const page = pages.find((each) => each.url().includes('/app.html'));
    if (page) {
      page.context().setDefaultTimeout(PATIENCE_MS);
      return page;
    }
    await browser.close();
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  throw new Error('The main window did not open.');
}

function keepEvidence(installation: Installation, page: () => Page): void {
  const failures: string[] = [];
  page().on('requestfailed', (request) => failures.push(`${request.url()} ${request.failure()?.errorText}`));
  // As the last to register it runs first, while the window is still there.
  onTestFinished(async ({ task }) => {
    if (task.result?.state !== 'fail') return;
    mkdirSync(results, { recursive: true });
    const name = join(results, task.name.replace(/\W+/g, '-'));
    await page()
      .screenshot({ path: `${name}.png` })
      .catch(() => {});
    const logFile = join(installation.folder, '.config/Dadizi Desktop/logs/main.log');
    const log = existsSync(logFile) ? readFileSync(logFile, 'utf8') : '';
    writeFileSync(`${name}.txt`, [log, 'Requests that failed:', ...failures].join('\n'));
  });
}

/** The page of a side window, once it is open; a part of its address names it. */
export async function sidePageOf({ page }: Pick<Client, 'page'>, address: string): Promise<Page> {
  const deadline = Date.now() + PATIENCE_MS;
  while (Date.now() < deadline) {
    const pages = page.context().pages();
    const found = pages.find((each) => decodeURIComponent(each.url()).includes(address));
    if (found) return found;
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
  throw new Error(`No window with ${address} opened.`);
}

/** Starts the built client in a window of its own display. It ends with the test. `settings` are those of its environment. */
export async function startClient(
  tenant: Tenant,
  installation = newInstallation(),
  settings: Record<string, string> = {},
): Promise<Client> {
  const { display, stop } = await startVirtualDisplay();
  const debugPort = await freePort();
  const hosts = [
    ...['*.discovery.example', '*.klipy.com'].map((name) => `MAP ${name} 127.0.0.1:${tenant.port}`),
    // No test waits for, or depends on, what is outside of this machine.
    'MAP * ~NOTFOUND',
    ...['localhost', '*.localhost', '127.0.0.1'].map((name) => `EXCLUDE ${name}`),
  ];
  const args = [
    'dist/desktop/launch.js',
    '.',
    `--ignore-certificate-errors-spki-list=${tenant.spkiHash}`,
    `--host-resolver-rules=${hosts.join(',')}`,
  ];
  const certificate = join(installation.folder, 'tenant.pem');
  writeFileSync(certificate, tenant.ca);
  const env = {
    ...process.env,
    // What the host asks for itself.
    NODE_EXTRA_CA_CERTS: certificate,
    ...tenant.speechModels,
    DISPLAY: display,
    HOME: installation.folder,
    XDG_CONFIG_HOME: join(installation.folder, '.config'),
    XDG_DATA_HOME: join(installation.folder, '.local/share'),
    PATH: `${join(installation.folder, 'bin')}${delimiter}${process.env.PATH}`,
    ...settings,
  };
  const launch = (...more: string[]) =>
    spawn(process.execPath, [...args, ...more], { cwd: root, env, stdio: ['ignore', 'ignore', 'ignore', 'ipc'] });

  const program = launch(`--remote-debugging-port=${debugPort}`);
  const quit = async () => {
    program.kill('SIGTERM');
    await exitOf(program);
  };
  onTestFinished(async () => {
    await quit();
    stop();
  });
  await new Promise<void>((resolve, reject) => {
    program.once('message', () => resolve());
    program.once('exit', (code) => reject(new Error(`The client ended with ${code} before its window showed.`)));
  });
  const findPage = () => mainPageOf(debugPort);
  let page = await findPage();
  keepEvidence(installation, () => page);
  return {
    page,
    program,
    display,
    folder: installation.folder,
    quit,
    startAgain: (...more) => exitOf(launch(...more)),
    findPage: async () => {
      page = await findPage();
      return page;
    },
  };
}
