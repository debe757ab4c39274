type LogPart = unknown;

export const hostLog = {
  error(...parts: LogPart[]): void {
    console.error(...parts);
  },
  warn(...parts: LogPart[]): void {
    console.warn(...parts);
  },
  info(...parts: LogPart[]): void {
    console.info(...parts);
  },
  debug(...parts: LogPart[]): void {
    console.debug(...parts);
  },
  setFileLevel(_level: string): void {},
  /** Path of the current log file. */
  filePath(): string {
    return '';
  },
};

export type HostLog = typeof hostLog;
