import { spawn } from 'node:child_process';

/** The waiter's input ends with the process that started it, however that came about. */
const waiter = `process.stdin.resume().on('end', () => {
  const [, program, ...values] = process.argv;
  require('node:child_process').spawn(program, values, { stdio: ['ignore', 'inherit', 'inherit'] }).unref();
})`;

/**
 * Starts a program once this process has gone, when nothing holds its files and ports any more. Both stay in this
 * process's group: Ctrl+C ends the waiting too.
 */
export function startAfterExit(program: string, values: readonly string[]): void {
  const waiting = spawn(process.execPath, ['-e', waiter, '--', program, ...values], {
    stdio: ['pipe', 'inherit', 'inherit'],
  });
  waiting.on('error', () => {});
  waiting.unref();
}
