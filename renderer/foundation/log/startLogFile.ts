import { getAppVersion } from '../identity/appIdentity';
import { isDesktopBuild } from '../identity/buildKind';
import { KV } from '../KV';
import { fileLogger } from './fileLogger';
import { log } from './log';
import { applyStoredLogLevel } from './logLevels';

/** From here on the page's lines go into the host's log file; the browser build has none. */
export function startLogFile(): void {
  if (!isDesktopBuild) return;
  KV.logger = fileLogger;
  applyStoredLogLevel();
  log.info(`[boot] renderer loaded — app ${getAppVersion()}`);
  fileLogger.catchErrors();
}
