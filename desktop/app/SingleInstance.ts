import { constants, lstatSync, openSync, rmSync } from 'node:fs';
import { createServer, type Server } from 'node:net';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';

interface SecondLaunch {
  argv: string[];
  workingDirectory: string;
  additionalData: unknown;
}

const NAME = 'instance.sock';
/** Longer than an instance takes to end. */
const LONGEST_WAIT_MS = 10_000;
const ONLY_OWNER = 0o177;

const TAKEN = 1;
const NOBODY = 2;

/** Runs beside the main thread, which waits: the launch may end at once, as soon as it knows that it isn't the first. */
const messenger = `
const { connect } = require('node:net');
const { path, text, shared } = require('node:worker_threads').workerData;
const result = new Int32Array(shared);
const answer = (value) => {
  if (Atomics.compareExchange(result, 0, 0, value) === 0) Atomics.notify(result, 0);
};
connect(path, function () { this.write(text); })
  .on('data', () => answer(${TAKEN}))
  .on('error', () => {})
  .on('close', () => answer(${NOBODY}));
`;

/**
 * One running instance for each folder: the one that listens on the folder's socket. The system gives the socket up with
 * the process, so that whoever can't reach anybody on it knows that its owner has gone, however it ended.
 */
export class SingleInstance {
  private server: Server | null = null;
  private readonly folder: number;
  private readonly socket: string;
  /** By way of the open folder, since the system takes short socket paths only. */
  private readonly shortPath: string;

  constructor(
    folder: string,
    private readonly onSecondLaunch: (launch: SecondLaunch) => void,
    /** Resolves once it is certain that this instance goes on. */
    private readonly whenStaying: () => Promise<void>,
  ) {
    this.folder = openSync(folder, constants.O_RDONLY | constants.O_DIRECTORY);
    this.socket = join(folder, NAME);
    this.shortPath = `/proc/self/fd/${this.folder}/${NAME}`;
    process.once('exit', () => this.server?.close());
  }

  /** Becomes the one instance, or gives this launch to the one that runs. */
  request(launch: SecondLaunch): boolean {
    const latest = Date.now() + LONGEST_WAIT_MS;
    while (!this.server && Date.now() < latest) {
      const found = this.identity();
      if (this.listen()) return true;
      if (!this.identity()) {
        // The running instance has just ended. Or the folder's file system knows no sockets, where every launch is the
        // first.
        this.listen();
        return true;
      }
      const answer = this.send(launch, latest - Date.now());
      if (answer !== NOBODY) return false;
      // The socket's owner has crashed. Another launch may have put a new socket in its place already.
      if (found && found === this.identity()) rmSync(this.socket, { force: true });
    }
    return this.server !== null;
  }

  private identity(): string | null {
    const found = lstatSync(this.socket, { throwIfNoEntry: false, bigint: true });
    return found ? `${found.ino} ${found.ctimeNs}` : null;
  }

  private listen(): boolean {
    const server = createServer((connection) => {
      let text = '';
      connection.setEncoding('utf8');
      connection.on('error', () => {});
      connection.on('data', async (piece) => {
        text += piece;
        if (!text.endsWith('\n')) return;
        // While this one ends, the launch waits; when the connection then breaks, it becomes the next instance.
        await this.whenStaying();
        connection.end('taken');
        this.onSecondLaunch(JSON.parse(text));
      });
    });
    server.on('error', () => {});
    const usual = process.umask(ONLY_OWNER);
    server.listen(this.shortPath);
    process.umask(usual);
    if (!server.listening) return false;
    this.server = server;
    return true;
  }

  private send(launch: SecondLaunch, longestMs: number): number {
    const shared = new SharedArrayBuffer(Int32Array.BYTES_PER_ELEMENT);
    const workerData = { path: this.shortPath, text: `${JSON.stringify(launch)}\n`, shared };
    new Worker(messenger, { eval: true, workerData }).unref();
    const result = new Int32Array(shared);
    Atomics.wait(result, 0, 0, longestMs);
    return result[0] as number;
  }
}
