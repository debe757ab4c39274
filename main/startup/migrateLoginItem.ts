import { dirname, join } from 'node:path';
import { app } from 'electron';
import { hostLog } from '../hostLog';
import { APP_DATA_FOLDER } from './readHostConfig';

const EXECUTABLE = `${APP_DATA_FOLDER}.exe`;

/**
 * Windows stores "open at login" for one executable path, so an update into another folder would lose the user's
 * choice. This finds the choice under the paths of earlier installations and restores it.
 */
export function migrateLoginItem(running = process.execPath): void {
  try {
    if (app.getLoginItemSettings().openAtLogin) return;
    const folder = dirname(running);
    const earlier = [join(folder, EXECUTABLE), join(dirname(folder), APP_DATA_FOLDER, EXECUTABLE)].find(
      (path) => path.toLowerCase() !== running.toLowerCase() && app.getLoginItemSettings({ path }).openAtLogin,
    );
    if (!earlier) return;
    app.setLoginItemSettings({ openAtLogin: true });
    hostLog.info(`[main/loginItem] "Open at login" carried over from ${earlier}`);
  } catch (error) {
    hostLog.error(`[main/loginItem] "Open at login" carry-over skipped: ${error}`);
  }
}
