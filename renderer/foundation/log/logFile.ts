import { getAppVersion } from '../identity/appIdentity';
import { isDesktopBuild } from '../identity/buildKind';
import { KV } from '../KV';
import { platform } from '../platform/platform';
import { fileLogger } from './fileLogger';
import { log } from './log';
import { applyStoredLogLevel } from './logLevels';

const facade = Object.freeze({
  init(): void {
    KV.logger = fileLogger;
    applyStoredLogLevel();
    log.info(`[boot] renderer loaded — app ${getAppVersion()}`);
    fileLogger.catchErrors();
  },
  /** The host's log file can't be cleared from a page. */
  emptyFile(): void {},
  getFileSize: (): number => 0,
  getLogFilePath: (): string => fileLogger.filePath(),
  getFolderPath(): string {
    const path = fileLogger.filePath();
    return path ? platform.paths.dirname(path) : '';
  },
  /** Where a problem report zips the log folder to: a file beside the folder. */
  getFilePath(): string {
    const folder = facade.getFolderPath();
    return folder ? `${folder}.zip` : '';
  },
});

/** The desktop log file; the browser build has none. */
export const logFile: typeof facade | null = isDesktopBuild ? facade : null;
