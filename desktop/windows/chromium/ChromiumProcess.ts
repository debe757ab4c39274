import { type ChildProcess, spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { EventEmitter, once } from 'node:events';
import { lstatSync, readlinkSync, rmSync } from 'node:fs';
import { connect } from 'node:net';
import { hostname } from 'node:os';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { isRunning } from '../../isRunning';
import { type ChromiumOptions, chromiumArguments, findChromium, writeSettings } from './chromiumCommand';
import { DevToolsConnection, type DevToolsSession } from './DevToolsConnection';
import { descendantsOf } from './descendantsOf';

/** A new window with an empty page. */
export interface OpenedPage {
  targetId: string;
  session: DevToolsSession;
  browser: DevToolsSession;
  /**
   * The window's title contains this text until the page sets another title. The host finds the window by this text.
   */
  titleMark: string;
}

interface ProcessEvents {
  /** Emitted when Chromium itself opens a page, for example after a form was submitted into a new window. */
  strayPage: [page: { targetId: string; openerId: string | undefined; url: string }];
  exit: [code: number | null, isExpected: boolean];
}

/**
 * A running Chromium with its own profile. The host controls it through a pipe, because other programs could connect to
 * a port. When the host ends, Chromium ends too.
 */
export class ChromiumProcess extends EventEmitter<ProcessEvents> {
  readonly connection: DevToolsConnection;
  readonly isHeadless: boolean;
  private readonly program: ChildProcess;
  private readonly profileFolder: string;
  private isStopping = false;
  private readonly expected = new Map<string, (page: OpenedPage) => void>();

  private constructor(options: ChromiumOptions) {
    super();
    this.isHeadless = options.isHeadless;
    this.profileFolder = options.profileFolder;
    this.program = spawn(findChromium(), chromiumArguments(options), {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      // Keeps our crash dumps apart from those of the user's own browser. Chromium has no command-line switch for the
      // dump folder.
      env: { ...process.env, BREAKPAD_DUMP_LOCATION: options.dumpFolder },
      // In its own process group, Chromium doesn't receive the Ctrl+C that the user types in the terminal. So the host
      // can end Chromium properly.
      detached: true,
    });
    const [, , , toBrowser, fromBrowser] = this.program.stdio;
    this.connection = new DevToolsConnection(toBrowser as Writable, fromBrowser as Readable);
    this.program.once('exit', (code) => this.emit('exit', code, this.isStopping));
    // This error can be ignored. If Chromium can't be started, the first command fails too and reports the error.
    this.program.on('error', () => {});
  }

  static async start(options: ChromiumOptions, spellingLanguages: readonly string[] = []): Promise<ChromiumProcess> {
    await waitForProfile(options.profileFolder);
    writeSettings(options.profileFolder, spellingLanguages);
    const started = new ChromiumProcess(options);
    const { browser } = started.connection;
    browser.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => started.onAttached(sessionId, targetInfo));
    browser.tell('Target.setDiscoverTargets', { discover: true });
    // With `waitForDebuggerOnStart`, Chromium would sometimes never load the first page of a window.
    await browser.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: false, flatten: true });
    return started;
  }

  get browser(): DevToolsSession {
    return this.connection.browser;
  }

  async openPage(): Promise<OpenedPage> {
    const titleMark = `window-${randomUUID()}`;
    const url = `data:text/html,<title>${titleMark}</title>`;
    const opened = new Promise<OpenedPage>((resolve) => this.expected.set(titleMark, resolve));
    // `openApplicationWindow` doesn't work in a headless browser. A normal new window is enough there, because no tabs
    // are visible.
    if (this.isHeadless) await this.browser.send('Target.createTarget', { url, newWindow: true });
    else await this.openApplicationWindow(url);
    const page = await opened;
    await hasArrived(page);
    return page;
  }

  private onAttached(sessionId: string, target: { targetId: string; type: string; url: string; openerId?: string }) {
    const session = this.connection.session(sessionId);
    const { targetId, openerId } = target;
    const titleMark = /<title>(.*)<\/title>/.exec(decodeURIComponent(safeText(target.url)))?.[1] ?? '';
    const open = this.expected.get(titleMark);
    if (open) {
      this.expected.delete(titleMark);
      open({ targetId, session, titleMark, browser: this.browser });
    } else if (target.type === 'page') {
      this.emit('strayPage', { targetId, openerId, url: target.url });
    }
  }

  /**
   * Opens a window without tabs and address bar, which is possible only with the command-line switch `--app`. The
   * command line is sent to the running browser through a socket, because starting Chromium again for this would be
   * slower.
   */
  private async openApplicationWindow(url: string): Promise<void> {
    const profile = `--user-data-dir=${this.profileFolder}`;
    const words = ['START', process.cwd(), 'chromium', profile, '--test-type', '--no-sandbox', `--app=${url}`];
    const tell = async () => {
      const socket = connect(readlinkSync(join(this.profileFolder, 'SingletonSocket')));
      socket.end(words.join('\0'));
      socket.resume();
      await once(socket, 'close');
    };
    for (;;) {
      try {
        return await tell();
      } catch (error) {
        // The socket accepts only a few connections at once. So if several windows open together, some of them must
        // retry.
        if ((error as NodeJS.ErrnoException).code !== 'EAGAIN') throw error;
        await new Promise((resolve) => setTimeout(resolve, 20));
      }
    }
  }

  /** Closes the pipes to Chromium, as happens when the host ends. Chromium then ends too. */
  hangUp(): void {
    for (const pipe of this.program.stdio.slice(3)) pipe?.destroy();
  }

  /**
   * Asks Chromium to end, so that it can save its cookies and storage. If it is still running after three seconds,
   * kills it.
   */
  async stop(): Promise<void> {
    if (this.program.exitCode !== null || this.program.signalCode !== null) return;
    this.isStopping = true;
    const ended = once(this.program, 'exit');
    this.browser.tell('Browser.close');
    const timer = setTimeout(() => this.killAll(), 3000);
    await ended;
    clearTimeout(timer);
  }

  /**
   * Kills all processes of Chromium. If only the main process were killed, the others would continue to write files for
   * a while.
   */
  private killAll(): void {
    const { pid } = this.program;
    for (const id of pid ? [...descendantsOf(pid), pid] : []) {
      try {
        process.kill(id, 'SIGKILL');
      } catch {
        // The process has already ended, so there is nothing to kill.
      }
    }
  }
}

/**
 * Waits until the new window's empty page has loaded. Before that, Chromium could ignore a request to load another
 * page.
 */
async function hasArrived({ session, titleMark }: OpenedPage): Promise<void> {
  const navigated = once(session, 'Page.frameNavigated');
  await session.send('Page.enable', {});
  const { frameTree } = await session.send('Page.getFrameTree');
  if (!frameTree.frame.url.includes(titleMark)) await navigated;
}

function safeText(url: string): string {
  return url.startsWith('data:text/html,') && !/%(?![\da-f]{2})/i.test(url) ? url : '';
}

const LONGEST_END = 5000;

/**
 * Waits up to five seconds for an earlier Chromium that still uses this profile, and then deletes the profile's lock.
 * Chromium wouldn't start with a lock from another machine, such as an earlier container.
 */
async function waitForProfile(profileFolder: string): Promise<void> {
  const lock = join(profileFolder, 'SingletonLock');
  const giveUpAt = Date.now() + LONGEST_END;
  while (lstatSync(lock, { throwIfNoEntry: false })) {
    const [, machine, id] = /^(.*)-(\d+)$/.exec(readlinkSync(lock)) ?? [];
    if (machine === hostname() && isRunning(Number(id)) && Date.now() < giveUpAt) {
      await new Promise((resolve) => setTimeout(resolve, 20));
      continue;
    }
    for (const name of ['SingletonLock', 'SingletonSocket', 'SingletonCookie']) {
      rmSync(join(profileFolder, name), { force: true });
    }
  }
}
