import { isDesktopBuild } from '../identity/buildKind';
import { platform } from '../platform/platform';
import { fileLogger } from './fileLogger';

export const logLevels = ['error', 'warn', 'info', 'verbose', 'debug', 'silly'] as const;
export type LogLevel = (typeof logLevels)[number];

/** The level that somebody set by hand to see more, or less, in the console. */
export function storedLogLevel(): LogLevel | null {
  const stored = localStorage.getItem('KV_LOG_LEVEL');
  return logLevels.find((level) => level === stored) ?? null;
}

export function applyStoredLogLevel(): void {
  const level = isDesktopBuild ? storedLogLevel() : null;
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
