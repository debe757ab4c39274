import { spawn } from 'node:child_process';
import type { LibraryLog } from '../libraryLog';

interface Options {
  path: string;
  args?: string[];
  /** Name of the program in the log. */
  name: string;
  log: LibraryLog;
  onSound: (chunk: Uint8Array) => void;
  /** Called when the helper program has ended by itself, not through `stop`. */
  onEnd: (code: number | null, signal: NodeJS.Signals | null) => void;
}

export interface SoundProgram {
  pid: number | undefined;
  /** Stops the helper program. Audio that still arrives is ignored. */
  stop(): void;
}

/** Starts a helper program that writes audio to its standard output until it is stopped. */
export function startSoundProgram({ path, args = [], name, log, onSound, onEnd }: Options): SoundProgram {
  const program = spawn(path, args, { stdio: 'pipe', windowsHide: true });
  let isStopped = false;
  /** Each sample has two bytes. This is the first byte of a sample whose second byte follows in the next chunk. */
  let rest: Buffer = Buffer.alloc(0);
  program.stdout.on('data', (chunk: Buffer) => {
    if (isStopped) return;
    const sound = rest.length > 0 ? Buffer.concat([rest, chunk]) : chunk;
    const whole = sound.length - (sound.length % 2);
    rest = sound.subarray(whole);
    if (whole > 0) onSound(sound.subarray(0, whole));
  });
  program.stderr.setEncoding('utf8').on('data', (text: string) => {
    if (text.trim()) log.info(`[${name}] ${text.trim()}`);
  });
  // If the program ends early, its input stream can report an error. Without a listener, this error would crash the
  // host.
  program.stdin.on('error', () => {});
  function end(code: number | null, signal: NodeJS.Signals | null) {
    if (isStopped) {
      log.info(`[zozuri] [${name}] a replaced or stopped process exited code=${code} signal=${signal}`);
      return;
    }
    isStopped = true;
    log.info(`[zozuri] [${name}] exited code=${code} signal=${signal}`);
    onEnd(code, signal);
  }
  program.on('error', (error) => {
    log.error(`[zozuri] [${name}] failed to start: ${error.message}`);
    if (program.pid === undefined) end(null, null);
  });
  program.on('exit', end);
  return {
    pid: program.pid,
    stop() {
      isStopped = true;
      program.kill();
    },
  };
}
