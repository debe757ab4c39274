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
 * Installs the host's services for the main page. They also work for a later main window, so a second call does
 * nothing.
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
  // Installed even after an error above, because problem reports need these handlers most in that case.
  installCrashAndLogHandlers();
  installFilePickerTraceHandler();
  installDiagnosticsHandlers();
  installMachineIdHandler();
}
