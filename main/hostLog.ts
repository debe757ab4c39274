import { join } from 'node:path';
import { app } from 'electron';
import logger from 'electron-log/node.js';

/** The levels that the log file can be set to, the least first. */
export const logLevels = ['error', 'warn', 'info', 'verbose', 'debug', 'silly'] as const;
export type LogLevel = (typeof logLevels)[number];

const { file, console: terminal } = logger.transports;
/** Asked of the build and not of the environment: the whole client under test keeps its log. */
const isUnitTest = import.meta.env.MODE === 'test';

file.level = isUnitTest ? false : 'info';
file.format = '[{y}-{m}-{d} {h}:{i}:{s}.{ms}] [{level}] {text}';
// A full file becomes the one previous file, `main.old.log`.
file.maxSize = 5 * 1024 * 1024;
// Asked for with every line: start-up moves the application-data folder.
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
  /** Any other text than a level is ignored. */
  setFileLevel(level: string): void {
    if (logLevels.includes(level as LogLevel)) file.level = level as LogLevel;
  },
  /** Path of the current log file. */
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
