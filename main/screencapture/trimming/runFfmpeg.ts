/*
 * Runs ffmpeg as a child process and settles one promise by whichever comes first: a start error,
 * the time limit or the end of the process. Both output streams are read while it runs, and only
 * their tails are kept.
 */
import { spawn } from 'node:child_process';
import type { Readable } from 'node:stream';
import { findFfmpeg } from './findFfmpeg';

const LONGEST_RUN_MS = 120_000;
const OUTPUT_LIMIT = 65_536;

interface FfmpegRun {
  code: number | null;
  output: string;
  errorOutput: string;
}

/** Runs ffmpeg, and returns its output. Rejects when ffmpeg fails, unless `acceptFailure` is true. */
export function runFfmpeg(
  args: readonly string[],
  { acceptFailure = false }: { acceptFailure?: boolean } = {},
): Promise<FfmpegRun> {
  const program = findFfmpeg();
  if (!program) return Promise.reject(new Error('ffmpeg was not found'));
  return new Promise((resolve, reject) => {
    const run = spawn(program, args, { stdio: ['ignore', 'pipe', 'pipe'], windowsHide: true });
    const output = lastText(run.stdout);
    const errorOutput = lastText(run.stderr);
    // `close` still fires after the kill, but the promise is already rejected by then. So a
    // timeout rejects even with `acceptFailure`.
    const timer = setTimeout(() => {
      run.kill('SIGKILL');
      reject(new Error(`ffmpeg timed out after ${LONGEST_RUN_MS}ms`));
    }, LONGEST_RUN_MS);
    run.once('error', (error) => {
      clearTimeout(timer);
      reject(error);
    });
    // Waits for `close` rather than `exit`, because only then have both streams ended and the
    // collected text is complete.
    run.once('close', (code) => {
      clearTimeout(timer);
      if (code === 0 || acceptFailure) resolve({ code, output: output(), errorOutput: errorOutput() });
      else reject(new Error(`ffmpeg exited ${code}: ${errorOutput().trim().split('\n').slice(-4).join('\n')}`));
    });
  });
}

/** Keeps only the last `OUTPUT_LIMIT` characters of a program's output. */
function lastText(stream: Readable): () => string {
  let text = '';
  stream.setEncoding('utf8');
  stream.on('data', (part: string) => {
    text = (text + part).slice(-OUTPUT_LIMIT);
  });
  return () => text;
}
