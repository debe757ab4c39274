import { platform } from '../platform/platform';
import { fileLogger } from './fileLogger';

const logLevels = ['error', 'warn', 'info', 'verbose', 'debug', 'silly'] as const;
export type LogLevel = (typeof logLevels)[number];

/** Somebody may have set a level by hand to see more, or less, in the page's console and in the host's log file. */
export function applyStoredLogLevel(): void {
  const stored = localStorage.getItem('KV_LOG_LEVEL');
  const level = logLevels.find((known) => known === stored);
  if (!level) return;
  fileLogger.transports.console.level = level;
  queueMicrotask(() => {
    try {
      platform.ipc.send('set-log-level', level);
    } catch {
      // The host keeps its own level.
    }
  });
}
