import { spawn } from 'node:child_process';

/**
 * This script runs in a separate process. Its input closes when the app's process ends, even by a crash. Then the
 * script starts the given program.
 */
const waiter = `process.stdin.resume().on('end', () => {
  const [, program, ...values] = process.argv;
  require('node:child_process').spawn(program, values, { stdio: ['ignore', 'inherit', 'inherit'] }).unref();
})`;

/**
 * Starts a program after this process has ended and released its files and ports. A helper process waits for this.
 * Ctrl+C ends the helper too, because it isn't detached.
 */
export function startAfterExit(program: string, values: readonly string[]): void {
  const waiting = spawn(process.execPath, ['-e', waiter, '--', program, ...values], {
    stdio: ['pipe', 'inherit', 'inherit'],
  });
  waiting.on('error', () => {});
  waiting.unref();
}
