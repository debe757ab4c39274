import { type ChildProcess, spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { EventEmitter, once } from 'node:events';
import { lstatSync, readlinkSync, rmSync } from 'node:fs';
import { connect } from 'node:net';
import { hostname } from 'node:os';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { type ChromiumOptions, chromiumArguments, findChromium, writeSettings } from './chromiumCommand';
import { DevToolsConnection, type DevToolsSession } from './DevToolsConnection';
import { descendantsOf } from './descendantsOf';

/** A new window with an empty page. */
export interface OpenedPage {
  targetId: string;
  session: DevToolsSession;
  browser: DevToolsSession;
  /** Stands in the window's title until the page has another. */
  titleMark: string;
}

interface ProcessEvents {
  /** A page that nobody here asked for. */
  strayPage: [page: { targetId: string; openerId: string | undefined; url: string }];
  exit: [code: number | null, isExpected: boolean];
}

/** One running Chromium with one profile. It listens on no port and ends when the host does, with the pipe. */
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
      // Keeps our crash dumps apart from those of the person's own browser; there is no switch for the folder.
      env: { ...process.env, BREAKPAD_DUMP_LOCATION: options.dumpFolder },
      // Ctrl+C in the terminal reaches the host alone, which ends the browser in order.
      detached: true,
    });
    const [, , , toBrowser, fromBrowser] = this.program.stdio;
    this.connection = new DevToolsConnection(toBrowser as Writable, fromBrowser as Readable);
    this.program.once('exit', (code) => this.emit('exit', code, this.isStopping));
    // Reported by the first command, which then fails.
    this.program.on('error', () => {});
  }

  static async start(options: ChromiumOptions, spellingLanguages: readonly string[] = []): Promise<ChromiumProcess> {
    await waitForProfile(options.profileFolder);
    writeSettings(options.profileFolder, spellingLanguages);
    const started = new ChromiumProcess(options);
    const { browser } = started.connection;
    browser.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => started.onAttached(sessionId, targetInfo));
    browser.tell('Target.setDiscoverTargets', { discover: true });
    // Pages aren't held at their start: Chromium then sometimes never loads the first page of a window.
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
    // Nobody sees the tabs of a headless browser, and it listens to no second start.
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
   * Only Chromium's command line opens windows without tabs and address bar. A second start with the same profile
   * hands its command line to the running browser; saying the same on that socket ourselves saves the start.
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
        // Few callers may wait there at once, and several windows can open together.
        if ((error as NodeJS.ErrnoException).code !== 'EAGAIN') throw error;
        await new Promise((resolve) => setTimeout(resolve, 20));
      }
    }
  }

  /** Chromium takes the end of the pipe for the end of the host, and ends as well. */
  hangUp(): void {
    for (const pipe of this.program.stdio.slice(3)) pipe?.destroy();
  }

  /** Lets Chromium write its cookies and storage; waits no longer than a person would. */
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
   * Chromium's other processes would notice only after a while that the browser has gone, and go on writing until then.
   */
  private killAll(): void {
    const { pid } = this.program;
    for (const id of pid ? [...descendantsOf(pid), pid] : []) {
      try {
        process.kill(id, 'SIGKILL');
      } catch {
        // The process has ended by itself.
      }
    }
  }
}

/** Another address given before the first one has arrived would get lost. */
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
 * The browser of a host that was killed may still be writing. Its lock names a machine and a process: one of another
 * machine, as a container leaves it, is stale and would keep Chromium from starting.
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

function isRunning(processId: number): boolean {
  try {
    process.kill(processId, 0);
    return true;
  } catch {
    return false;
  }
}
