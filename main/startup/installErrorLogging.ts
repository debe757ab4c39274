import { messageOf } from '../../common/messageOf';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';

/** Logs uncaught errors. The host keeps running, and Electron shows no error dialog. */
export function installErrorLogging(): void {
  process.on('uncaughtException', (error) => report('[uncaughtException]', error));
  process.on('unhandledRejection', (reason) => report('[unhandledRejection]', reason));
  process.on('exit', (code) => hostLog.info(`About to exit with code: ${code}`));
  // Printing fails when the terminal that started the app has closed. Without these listeners, each failure would be
  // logged as an uncaught error.
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {});
}

function report(tag: string, error: unknown): void {
  try {
    const message = messageOf(error);
    // `connect ENOENT` only means that the program that shows toasts on Windows isn't running.
    if (message.includes('connect ENOENT')) return;
    hostLog.error(`${tag}: ERROR: ${message}`, {
      tag,
      component: 'main',
      stack: stackOf(error),
      debugInfo: JSON.stringify({ platform: process.platform, versions: process.versions, arch: process.arch }),
      redacted: false,
    });
  } catch (failure) {
    console.error(`[uncaughtException] catch : ${failure instanceof Error ? failure.message : failure}`);
  }
}
