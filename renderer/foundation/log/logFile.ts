import { getAppVersion } from '../identity/appIdentity';
import { isDesktopBuild } from '../identity/buildKind';
import { KV } from '../KV';
import { getBridge } from '../platform/getBridge';
import { platform } from '../platform/platform';
import { fileLogger } from './fileLogger';
import { log } from './log';
import { applyStoredLogLevel } from './logLevels';

const desktopLogFile = Object.freeze({
  init(): void {
    KV.logger = fileLogger;
    applyStoredLogLevel();
    log.info(`[boot] renderer loaded — app ${getAppVersion()}`);
    fileLogger.catchErrors();
  },
  emptyFile: (): void => getBridge()?.log.emptyFile(),
  /** Returns the size in bytes. */
  getFileSize: (): number => getBridge()?.log.getFileSize() ?? 0,
  getLogFilePath: (): string => getBridge()?.log.getLogFilePath() ?? '',
  getFolderPath(): string {
    const path = desktopLogFile.getLogFilePath();
    return path && platform.paths.dirname(path);
  },
  /** Returns the path for a ZIP file of the log folder, for code outside this repository. */
  getFilePath(): string {
    const folder = desktopLogFile.getFolderPath();
    return folder && `${folder}.zip`;
  },
});

/** The log file that the page shares with the host. Null in the browser build. */
export const logFile = isDesktopBuild ? desktopLogFile : null;
