import * as files from 'node:fs';
import * as promises from 'node:fs/promises';
import { join } from 'node:path';
import { Writable } from 'node:stream';

export interface ClientRun {
  /** True after the simulated app has quit or was killed. It can't change any files from then on. */
  isOver: boolean;
}

type Operation = (...values: unknown[]) => unknown;
type Operations = Record<string, Operation>;
type Content = string | Uint8Array;

const never = () => new Promise<never>(() => {});
const isChange = /^(?:writeFile|copyFile|rename|rm|mkdir|link|unlink)$/;

/**
 * Simulates a disk that can be full. When the simulated app is killed, half-written files remain, as after a real
 * crash.
 */
export class TestDisk {
  /** Maximum size of all files together, in bytes. */
  capacity = Number.POSITIVE_INFINITY;
  /** Number of running file operations. */
  pending = 0;
  /** Called before each change to a file through `node:fs/promises`. Tests can kill the simulated app here. */
  beforeChange = (_what: string) => {};

  constructor(readonly folder: string) {}

  paths(folder = this.folder): string[] {
    return files.readdirSync(folder, { withFileTypes: true }).flatMap((entry) => {
      const path = join(folder, entry.name);
      return entry.isDirectory() ? this.paths(path) : [path];
    });
  }

  get used(): number {
    return this.paths().reduce((sum, path) => sum + files.statSync(path).size, 0);
  }

  /** Returns the replacement for `node:fs/promises`. */
  promisesFor(run: ClientRun): Operations {
    const operations = Object.entries(promises as unknown as Operations).map(([name, operation]) => {
      if (typeof operation !== 'function') return [name, operation] as const;
      const work = name === 'writeFile' ? this.write(run) : name === 'copyFile' ? this.copy(run) : operation;
      return [name, this.watched(run, name, work)] as const;
    });
    const given = Object.fromEntries(operations);
    return { ...given, default: given as never };
  }

  /** Returns the replacement for `node:fs`. */
  filesFor(run: ClientRun): Operations {
    const change =
      (operation: Operation): Operation =>
      (...values) =>
        run.isOver ? undefined : operation(...values);
    const given = {
      ...(files as unknown as Operations),
      rmSync: change(files.rmSync as Operation),
      mkdirSync: change(files.mkdirSync as Operation),
      writeFileSync: change((path, content) => this.put(path as string, Buffer.from(content as string), 'w')),
      createWriteStream: (path: unknown) => this.stream(run, path as string),
    };
    return { ...given, default: given as never };
  }

  private watched(run: ClientRun, name: string, operation: Operation): Operation {
    return async (...values) => {
      if (run.isOver) return never();
      if (isChange.test(name)) this.beforeChange(`${name} ${String(values[0]).split('/').at(-1)}`);
      if (run.isOver && name !== 'writeFile') return never();
      this.pending += 1;
      try {
        const result = await operation(...values);
        return run.isOver ? never() : result;
      } catch (failure) {
        if (run.isOver) return never();
        throw failure;
      } finally {
        this.pending -= 1;
      }
    };
  }

  /** Writes a file in two steps. If the simulated app is killed between them, half of the file remains. */
  private write =
    (run: ClientRun): Operation =>
    async (path, content) => {
      const bytes = Buffer.from(content as string);
      const half = Math.floor(bytes.length / 2);
      this.put(path as string, bytes.subarray(0, half), 'w');
      if (run.isOver) return;
      await new Promise(setImmediate);
      if (!run.isOver) this.put(path as string, bytes.subarray(half), 'a');
    };

  private copy =
    (run: ClientRun): Operation =>
    (from, to) =>
      this.write(run)(to, files.readFileSync(from as string));

  private stream(run: ClientRun, path: string): Writable {
    const attempt = (change: () => void, done: (failure?: Error) => void) => {
      if (run.isOver) return;
      try {
        change();
        done();
      } catch (failure) {
        done(failure as Error);
      }
    };
    return new Writable({
      construct: (done) => attempt(() => this.put(path, '', 'wx'), done),
      write: (chunk: Buffer, _encoding, done) => attempt(() => this.put(path, chunk, 'a'), done),
    });
  }

  /** Writes as much as fits on the disk. If that isn't everything, throws the error for a full disk. */
  private put(path: string, content: Content, flag: 'w' | 'a' | 'wx'): void {
    if (flag === 'w') files.writeFileSync(path, '');
    const room = Math.max(0, this.capacity - this.used);
    files.writeFileSync(path, content.slice(0, room), { flag: flag === 'w' ? 'a' : flag });
    if (content.length > room) {
      throw Object.assign(new Error('ENOSPC: no space left on device, write'), { code: 'ENOSPC' });
    }
  }
}
