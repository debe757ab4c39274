import { installBadgeHandlers } from '../badges/installBadgeHandlers';
import { installCallHandlers } from '../calls/installCallHandlers';
import { installFilePickerTraceHandler } from '../diagnostics/filePickerTrace';
import { installCrashAndLogHandlers } from '../diagnostics/installCrashAndLogHandlers';
import { installDownloadHandlers } from '../downloads/installDownloadHandlers';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { installMachineIdHandler } from '../machineId';
import { installMenuMessageHandlers } from '../menus/installMenuMessageHandlers';
import { installToastForwardHandler } from '../notificationCompanion/sendMessagetoNotificationApp';
import { installNotificationHandlers } from '../notifications/installNotificationHandlers';
import { installSsoHandlers } from '../sso/installSsoHandlers';
import { installAppearanceHandlers } from './installAppearanceHandlers';
import { installDiagnosticsHandlers, installPageReportHandlers } from './installPageReportHandlers';
import { installTitleBarHandlers, installWindowHandlers } from './installWindowHandlers';
import { installLoginItemHandlers, installServiceSettingsHandler } from './loginItem';

let isInstalled = false;

/**
 * Gives the main page the services of the host. Every channel has one handler for the life of the process; it acts on the
 * main window of the moment, so a later call has nothing to do.
 */
export function installMainIpcHandlers(): void {
  if (isInstalled) return;
  isInstalled = true;
  try {
    installPageReportHandlers();
    installCallHandlers();
    installBadgeHandlers();
    installSsoHandlers();
    installWindowHandlers();
    installDownloadHandlers();
    installToastForwardHandler();
    installLoginItemHandlers();
    installNotificationHandlers();
    installTitleBarHandlers();
    installServiceSettingsHandler();
    installAppearanceHandlers();
    installMenuMessageHandlers();
  } catch (error) {
    hostLog.error(`register global events main ${stackOf(error)}`);
  }
  // Problem reports need these most when one of the services above could not be installed.
  installCrashAndLogHandlers();
  installFilePickerTraceHandler();
  installDiagnosticsHandlers();
  installMachineIdHandler();
}
