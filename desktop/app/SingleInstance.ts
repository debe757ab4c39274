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
/**
 * Milliseconds for which a second launch waits for an instance that is quitting. Normally, quitting takes less time.
 */
const LONGEST_WAIT_MS = 10_000;
const ONLY_OWNER = 0o177;

const TAKEN = 1;
const NOBODY = 2;

/**
 * Tells the running instance about a second launch. Runs in a worker, because the main thread is blocked until the
 * running instance has responded.
 */
const messenger = `
const { connect } = require('node:net');
const { path, text, shared } = require('node:worker_threads').workerData;
const result = new Int32Array(shared);
const finish = (value) => {
  if (Atomics.compareExchange(result, 0, 0, value) === 0) Atomics.notify(result, 0);
};
connect(path, function () { this.write(text); })
  .on('data', () => finish(${TAKEN}))
  .on('error', () => {})
  .on('close', () => finish(${NOBODY}));
`;

/**
 * Makes sure that only one instance of the app uses a data folder. The running instance listens on a socket in this
 * folder. The socket closes even after a crash, so that a new instance can start.
 */
export class SingleInstance {
  private server: Server | null = null;
  private readonly folder: number;
  private readonly socket: string;
  /**
   * A short path to the socket, such as /proc/self/fd/20/instance.sock, because the system limits the length of socket
   * paths.
   */
  private readonly shortPath: string;

  constructor(
    folder: string,
    private readonly onSecondLaunch: (launch: SecondLaunch) => void,
    /** Resolves when it is certain that this instance keeps running. Never resolves if this instance quits. */
    private readonly whenStaying: () => Promise<void>,
  ) {
    this.folder = openSync(folder, constants.O_RDONLY | constants.O_DIRECTORY);
    this.socket = join(folder, NAME);
    this.shortPath = `/proc/self/fd/${this.folder}/${NAME}`;
    process.once('exit', () => this.server?.close());
  }

  /**
   * Returns true if this is the first instance. Otherwise, tells the running instance about this launch and returns
   * false.
   */
  request(launch: SecondLaunch): boolean {
    const latest = Date.now() + LONGEST_WAIT_MS;
    while (!this.server && Date.now() < latest) {
      const found = this.identity();
      if (this.listen()) return true;
      if (!this.identity()) {
        // Tries again, because another instance may have just ended. If the file system doesn't support sockets, this
        // fails too, and every launch starts its own instance.
        this.listen();
        return true;
      }
      const response = this.send(launch, latest - Date.now());
      if (response !== NOBODY) return false;
      // A crashed instance has left its socket. The socket is deleted, unless another launch has already replaced it.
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
        // If this instance is quitting, the second launch waits until the connection closes, and then starts the app
        // itself.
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
