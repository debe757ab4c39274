import { getBridge } from '../platform/getBridge';
import type { LogLevel } from './logLevels';

const weight: Record<LogLevel, number> = { error: 0, warn: 1, info: 2, verbose: 3, debug: 4, silly: 5 };

interface Target {
  level: LogLevel;
}

/** Minimum levels of the page's log entries in the host's log file and in the page's console. */
const transports: { file: Target; console: Target } = { file: { level: 'info' }, console: { level: 'info' } };

function clock(): string {
  const now = new Date();
  const two = (value: number) => String(value).padStart(2, '0');
  const milliseconds = String(now.getMilliseconds()).padStart(3, '0');
  return `[${two(now.getHours())}:${two(now.getMinutes())}:${two(now.getSeconds())}.${milliseconds}]`;
}

function writer(level: 'error' | 'warn' | 'info' | 'debug') {
  return (...parts: unknown[]) => {
    if (weight[level] <= weight[transports.console.level]) {
      // No time is added before a text that begins with "%c", because the console would then ignore its style.
      const styled = typeof parts[0] === 'string' && parts[0].startsWith('%c');
      console[level](...(styled ? parts : [clock(), ...parts]));
    }
    if (weight[level] <= weight[transports.file.level]) getBridge()?.log?.[level]?.(...parts);
  };
}

export const fileLogger = {
  transports,
  error: writer('error'),
  warn: writer('warn'),
  info: writer('info'),
  debug: writer('debug'),
  /** Writes uncaught errors to the log file, which is part of problem reports. */
  catchErrors(target: Window = window): void {
    target.addEventListener('error', (event) => fileLogger.error('Unhandled', event.error?.stack ?? event.message));
    target.addEventListener('unhandledrejection', (event) =>
      fileLogger.error('Unhandled rejection', event.reason?.stack ?? String(event.reason)),
    );
  },
};
