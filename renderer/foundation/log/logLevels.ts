import { platform } from '../platform/platform';
import { fileLogger } from './fileLogger';

const logLevels = ['error', 'warn', 'info', 'verbose', 'debug', 'silly'] as const;
export type LogLevel = (typeof logLevels)[number];

/**
 * Applies the log level that a developer has stored in localStorage as `KV_LOG_LEVEL` to the page's console and the
 * host's log file. The page's own debug entries never reach the file.
 */
export function applyStoredLogLevel(): void {
  const stored = localStorage.getItem('KV_LOG_LEVEL');
  const level = logLevels.find((known) => known === stored);
  if (!level) return;
  fileLogger.transports.console.level = level;
  queueMicrotask(() => {
    try {
      platform.ipc.send('set-log-level', level);
    } catch {
      // If the level can't be sent, the host keeps its own log level.
    }
  });
}
