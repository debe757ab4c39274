import { createHash } from 'node:crypto';
import { linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

export interface SecondLaunch {
  argv: string[];
  workingDirectory: string;
  additionalData: unknown;
}

const HAND_OVER_MS = 5000;
/** The system cuts a longer socket path. */
const LONGEST_SOCKET_PATH = 100;

/** Tells a process from a later one that got the same number. */
function startTimeOf(pid: number): string {
  try {
    return readFileSync(`/proc/${pid}/stat`, 'utf8').split(') ')[1]?.split(' ')[19] ?? '';
  } catch {
    return '';
  }
}

const ownIdentity = () => `${process.pid} ${startTimeOf(process.pid)}`;

function isHeld(lockFile: string): boolean {
  let holder: string;
  try {
    holder = readFileSync(lockFile, 'utf8');
  } catch {
    return false;
  }
  const [pid = '', startTime = ''] = holder.split(' ');
  return Number(pid) > 0 && startTimeOf(Number(pid)) === startTime && startTime !== '';
}

/** Puts the lock in place whole, so that nobody ever reads half of it; false when somebody was faster. */
function takeLock(lockFile: string): boolean {
  const draft = `${lockFile}.${process.pid}`;
  writeFileSync(draft, ownIdentity(), { mode: 0o600 });
  try {
    linkSync(draft, lockFile);
    return true;
  } catch {
    return false;
  } finally {
    rmSync(draft, { force: true });
  }
}

/** One running instance for each user-data folder; a second launch hands its arguments to it. */
export class SingleInstance {
  private server: Server | null = null;
  private readonly lockFile: string;
  private readonly socketPath: string;

  constructor(folder: string) {
    this.lockFile = join(folder, 'SingletonLock');
    const socket = join(folder, 'SingletonSocket');
    this.socketPath = socket.length <= LONGEST_SOCKET_PATH ? socket : shortSocketPath(folder);
  }

  get isHeld(): boolean {
    return this.server !== null;
  }

  request(onSecondLaunch: (launch: SecondLaunch) => void): boolean {
    if (this.server) return true;
    if (!takeLock(this.lockFile)) {
      if (isHeld(this.lockFile)) return false;
      // Its holder has crashed.
      rmSync(this.lockFile, { force: true });
      if (!takeLock(this.lockFile)) return false;
    }
    rmSync(this.socketPath, { force: true });
    this.server = createServer((connection) => {
      let text = '';
      connection.setEncoding('utf8');
      connection.on('error', () => {});
      connection.on('data', (piece) => {
        text += piece;
        if (!text.endsWith('\n')) return;
        try {
          onSecondLaunch(JSON.parse(text));
        } finally {
          connection.end('taken\n');
        }
      });
    });
    this.server.on('error', () => {});
    this.server.listen(this.socketPath);
    this.server.unref();
    return true;
  }

  /** Gives the running instance this launch's arguments; resolves when it has them, or does not answer. */
  handOver(launch: SecondLaunch): Promise<void> {
    return new Promise((resolve) => {
      const connection = connect(this.socketPath, () => connection.write(`${JSON.stringify(launch)}\n`));
      connection.setTimeout(HAND_OVER_MS, () => connection.destroy());
      connection.on('data', () => connection.end());
      connection.on('error', () => {});
      connection.on('close', () => resolve());
    });
  }

  release(): void {
    if (!this.server) return;
    this.server.close();
    this.server = null;
    rmSync(this.socketPath, { force: true });
    rmSync(this.lockFile, { force: true });
  }
}

function shortSocketPath(folder: string): string {
  const own = join(process.env.XDG_RUNTIME_DIR || tmpdir(), `singleton-${process.getuid?.() ?? 0}`);
  mkdirSync(own, { recursive: true, mode: 0o700 });
  return join(own, createHash('sha256').update(folder).digest('hex').slice(0, 16));
}
