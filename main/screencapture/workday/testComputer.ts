import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { vi } from 'vitest';
import type { Person } from '../../../tenant/company/records';
import { temporaryFolder } from '../../testing/temporaryFolder';
import { startClient, type TestClient } from './testClient';
import { TestDisk } from './testDisk';
import type { TestServer } from './testServer';

/** A capture that must exist at the end of the simulated day, unless `isGivenUp` or `isExcused` is set. */
interface Made {
  /** A text in the capture's content, by which the test recognises the capture. */
  label: string;
  maker: Person;
  /** True when the user has agreed to discard the capture. */
  isGivenUp?: boolean;
  /**
   * True when the capture may be missing at the end of the day, because the app was killed before it could save the
   * capture.
   */
  isExcused?: boolean;
}

const textOf = (dataUrl: string) => Buffer.from(dataUrl.slice(dataUrl.indexOf(',') + 1), 'base64').toString('latin1');

/** Returns the capture in an editor window as text, or an empty string if it is missing. */
export function contentOf({ payload }: { payload: object }): string {
  const { image, path } = payload as { image?: { dataUrl: string }; path?: string };
  try {
    return image ? textOf(image.dataUrl) : readFileSync(path ?? '', 'latin1');
  } catch {
    return '';
  }
}

/** The computer that two people share: its disk, the running app, and the captures that were made on it. */
export class TestComputer {
  readonly disk = new TestDisk(temporaryFolder());
  client = undefined as never as TestClient;
  /** The user who is signed in. */
  me: Person | null;
  /** True when the user agrees to discard a capture if the app asks. */
  agrees = false;
  /** True after the app has warned the user that it could not save a capture. */
  private isWarned = false;
  readonly made: Made[] = [];
  /** The newest captures, which may not be saved on the disk yet. */
  fresh: Made[] = [];

  constructor(
    private readonly day: number,
    private readonly server: TestServer,
    readonly log: (line: string) => void,
  ) {
    mkdirSync(join(this.disk.folder, 'downloads'));
    this.me = server.people[0];
  }

  async start(): Promise<void> {
    this.client = await startClient({
      disk: this.disk,
      network: this.server.reach,
      onTold: (text) => {
        this.log(`      says "${text}"`);
        this.isWarned ||= text.includes('only in its window');
      },
      onLogged: (...parts) => this.logError(parts),
      onAsked: (title, window) => this.answer(title, window),
    });
    this.client.onQuitAgain(() => this.quit());
    this.fresh = [];
    this.isWarned = false;
    if (this.me) this.signIn(this.me);
    await this.pass(2000);
  }

  /** Logs an error of the app with the first line of its stack. */
  private logError(parts: unknown[]): void {
    const text = parts.map((part) => (part as Error)?.stack ?? part).join(' ');
    this.log(`        ${text.split('\n    at').slice(0, 2).join(' at')}`);
  }

  /** Answers the question whether to discard the capture in a window. */
  private answer(title: string, window: object): boolean {
    this.log(`      asks "${title}": ${this.agrees ? 'Discard' : 'Cancel'}`);
    const asked = this.client.editors().find((editor) => editor.window === window);
    if (this.agrees && asked) for (const capture of this.capturesIn(contentOf(asked))) capture.isGivenUp = true;
    return this.agrees;
  }

  signIn(who: Person): void {
    this.me = who;
    // Files get their dates from the real clock. If the simulated clock was behind, the app would mistake old files for
    // new ones.
    vi.setSystemTime(Math.max(Date.now(), vi.getRealSystemTime()));
    this.log(`    ${who.name} signs in`);
    this.client.signIn(who, this.server.tenant.company.sessions.open(who).access_token);
  }

  signOut(): void {
    this.log(`    ${this.me?.name} signs out`);
    this.me = null;
    this.client.signOut();
  }

  kill(): void {
    const { client } = this;
    if (client.run.isOver) return;
    this.log('    the client is killed');
    const unkept = client.manager.liveSessions().filter(({ unsavedWork }) => this.isWarned && unsavedWork.isAtRisk());
    for (const capture of [...this.fresh, ...unkept.flatMap((session) => this.capturesIn(contentOf(session)))]) {
      capture.isExcused = true;
    }
    client.kill();
  }

  async quit(): Promise<void> {
    this.log(`    quits: ${this.client.quit() ? 'it ends' : 'it stays'}`);
    // Requests that the pages have sent while closing need time to arrive.
    await this.pass(1000);
  }

  /** Waits until all file and database operations have ended, without advancing the simulated clock. */
  async rest(): Promise<void> {
    do for (let turn = 0; turn < 12; turn += 1) await new Promise(setImmediate);
    while (this.disk.pending > 0);
  }

  /** Lets the simulated time pass. */
  async pass(ms: number): Promise<void> {
    await this.rest();
    for (let left = ms; left > 0 && !this.client.run.isOver; left -= 250) {
      await vi.advanceTimersByTimeAsync(Math.min(left, 250));
      await this.rest();
    }
  }

  /** Adds a new capture to `made`. Its label must become part of its content. */
  make(kind: string): Made {
    const capture = { label: `<${kind} ${this.day}-${this.made.length + 1}>`, maker: this.me as Person };
    this.made.push(capture);
    this.fresh.push(capture);
    this.log(`      ${capture.label} by ${capture.maker.name}`);
    return capture;
  }

  capturesIn(content: string): Made[] {
    return this.made.filter(({ label }) => content.includes(label));
  }
}
