import { powerMonitor } from 'electron';
import { guarded } from '../guarded';
import { hostLog } from '../hostLog';
import { notifyZozuriSystemResume, notifyZozuriSystemSuspend } from '../startup/hostFeatures';
import { getMainWindow, sendToRenderer } from '../startup/hostState';
import { markSessionEnding } from '../updates/installOnQuit';
import { isPageBusy, isUpdateHeld } from '../updates/updateHold';

/**
 * Minutes after which the main page is reloaded at the next unlock of the screen. Otherwise, its memory use could grow
 * forever.
 */
const REFRESH_AFTER_MINUTES = 300;

let installed = false;
let lastActive = Date.now();

export function markActive(): void {
  lastActive = Date.now();
  hostLog.info(`[mainWindow]: Set Active Time = ${lastActive}`);
}

/**
 * Tells the main page when the screen is locked or unlocked, and when the computer sleeps or wakes up. A second call
 * does nothing.
 */
export function installPowerEvents(): void {
  if (installed) return;
  installed = true;
  powerMonitor.on(
    'lock-screen',
    guarded('[lock-screen]', () => {
      hostLog.info('[mainWindow]: Lock Screen');
      sendToRenderer('screenlock', true);
    }),
  );
  powerMonitor.on(
    'unlock-screen',
    guarded('[Refresh App] unlock-screen', () => {
      sendToRenderer('screenlock', false);
      refreshOldPage();
    }),
  );
  powerMonitor.on(
    'suspend',
    guarded('[suspend]', () => {
      hostLog.info('System is going to sleep');
      notifyZozuriSystemSuspend();
      sendToRenderer('suspendsystem', true);
    }),
  );
  powerMonitor.on(
    'resume',
    guarded('[resume]', () => {
      hostLog.info('System has resumed from sleep');
      notifyZozuriSystemResume();
      sendToRenderer('suspendsystem', false);
    }),
  );
  powerMonitor.on('shutdown', () => {
    hostLog.info('System is going to shutdown');
    markSessionEnding();
  });
}

function refreshOldPage(): void {
  const now = Date.now();
  const minutes = Math.floor(Math.abs(now - lastActive) / 60_000);
  hostLog.info('[mainWindow]: Unlock Screen');
  hostLog.info(`[mainWindow]: Now = ${now}`);
  hostLog.info(`[mainWindow]: MinutesDiff = ${minutes}`);
  if (minutes <= REFRESH_AFTER_MINUTES) {
    hostLog.info('[mainWindow]: Less Than 5hr Refresh App');
    return;
  }
  // A reload would end calls, recordings and uploads, because they run in the page. The next unlock tries again.
  if (isUpdateHeld() || isPageBusy()) {
    hostLog.info('[mainWindow]: More Than 5hr, but the page is at work');
    return;
  }
  hostLog.info('[mainWindow]: More Than 5hr Refresh App');
  markActive();
  getMainWindow()?.webContents.reload();
}
