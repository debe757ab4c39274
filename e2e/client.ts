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
/** Time limit for a window to open and for its content to appear. On a busy machine, this can take long. */
const PATIENCE_MS = 60_000;

/** Data that the client keeps between two starts. */
interface Installation {
  folder: string;
  /** Returns the URLs and file paths that the client has opened in other programs. */
  openedAddresses: () => string[];
}

/** Creates a home folder in which the client has never run. */
export function newInstallation(): Installation {
  const folder = mkdtempSync(join(tmpdir(), 'client-'));
  const opened = join(folder, 'opened-addresses');
  const programs = join(folder, 'bin');
  mkdirSync(programs);
  // Replaces the system's program for opening URLs and files with a script that only logs them.
  const opener = join(programs, 'xdg-open');
  writeFileSync(opener, `#!/bin/sh\necho "$1" >> '${opened}'\n`);
  chmodSync(opener, 0o755);
  return {
    folder,
    openedAddresses: () => (existsSync(opened) ? readFileSync(opened, 'utf8').trim().split('\n') : []),
  };
}

export interface Client {
  /** The client's main page. After a crash, `findPage` returns the new one. */
  page: Page;
  program: ChildProcess;
  display: string;
  /**
   * The installation's folder. Its path is in the command line of the client's Chromium processes, so that tests can
   * find them.
   */
  folder: string;
  /** Starts the client a second time while it is running. */
  startAgain: (...args: string[]) => Promise<void>;
  /** Ends the client as the operating system does when it shuts down, and waits until the client has exited. */
  quit: () => Promise<void>;
  /** Finds the main page again after a reload or a crash. */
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

/**
 * Finds the main page. Connects to the browser again for each attempt, because an existing connection doesn't find the
 * new page after a crash.
 */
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
  // Takes a screenshot if the test has failed. The window is still open then, because functions that are registered
  // last run first.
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

/** Waits for another window of the client. `address` is a part of its URL. */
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

/**
 * Starts the built client on a virtual display, and stops it at the end of the test. `settings` are environment
 * variables.
 */
export async function startClient(
  tenant: Tenant,
  installation = newInstallation(),
  settings: Record<string, string> = {},
): Promise<Client> {
  const { display, stop } = await startVirtualDisplay();
  const debugPort = await freePort();
  const hosts = [
    ...['*.discovery.example', '*.klipy.com'].map((name) => `MAP ${name} 127.0.0.1:${tenant.port}`),
    // Blocks all other servers, so that no test depends on the Internet.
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
    // Makes the host accept the certificate of the mock server.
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
