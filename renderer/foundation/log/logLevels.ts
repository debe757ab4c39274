import { platform } from '../platform/platform';
import { fileLogger } from './fileLogger';

const logLevels = ['error', 'warn', 'info', 'verbose', 'debug', 'silly'] as const;
export type LogLevel = (typeof logLevels)[number];

/**
 * Applies a log level that was set by hand in localStorage, for example to see more entries. It affects the page's
 * console and the log file.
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
