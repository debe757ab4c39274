import { join } from 'node:path';
import { app } from 'electron';
import logger from 'electron-log/node.js';

/** Levels for the log file, from the fewest lines to the most. */
export const logLevels = ['error', 'warn', 'info', 'verbose', 'debug', 'silly'] as const;
export type LogLevel = (typeof logLevels)[number];

const { file, console: terminal } = logger.transports;
/** True in unit tests, which write no log. End-to-end tests start the built app, which does write its log. */
const isUnitTest = import.meta.env.MODE === 'test';

file.level = isUnitTest ? false : 'info';
file.format = '[{y}-{m}-{d} {h}:{i}:{s}.{ms}] [{level}] {text}';
// In bytes. A full file is renamed to `main.old.log`, and the previous file of that name is deleted.
file.maxSize = 5 * 1024 * 1024;
// The path is determined again for each line, because the data folder changes during startup.
file.resolvePathFn = () => join(app.getPath('userData'), 'logs', 'main.log');
terminal.level = isUnitTest ? false : 'warn';

export const hostLog = {
  error(...parts: unknown[]): void {
    logger.error(...parts);
  },
  warn(...parts: unknown[]): void {
    logger.warn(...parts);
  },
  info(...parts: unknown[]): void {
    logger.info(...parts);
  },
  debug(...parts: unknown[]): void {
    logger.debug(...parts);
  },
  /** Ignores unknown log levels. */
  setFileLevel(level: string): void {
    if (logLevels.includes(level as LogLevel)) file.level = level as LogLevel;
  },
  filePath(): string {
    return file.getFile().path;
  },
  /** In bytes. */
  fileSize(): number {
    return file.getFile().size;
  },
  emptyFile(): void {
    file.getFile().clear();
  },
};

export type HostLog = typeof hostLog;
