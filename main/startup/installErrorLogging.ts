import { messageOf } from '../../common/messageOf';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';

/** The host outlives its own errors: they are logged, and no dialog interrupts the person. */
export function installErrorLogging(): void {
  process.on('uncaughtException', (error) => report('[uncaughtException]', error));
  process.on('unhandledRejection', (reason) => report('[unhandledRejection]', reason));
  process.on('exit', (code) => hostLog.info(`About to exit with code: ${code}`));
  // A terminal that closed would otherwise turn every line printed to it into another uncaught error.
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {});
}

function report(tag: string, error: unknown): void {
  try {
    const message = messageOf(error);
    // The notification companion's pipe is missing whenever that program is not running.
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
