import { z } from 'zod';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { onPageMessage } from '../ipc/pageMessages';
import { redactForLog } from '../redactForLog';
import { writeToCompanion } from './companionPipe';
import { rememberToast } from './recentToasts';
import { showSystemToast } from './showSystemToast';

export function sendMessagetoNotificationApp(text: string, onAbsent?: () => void): void {
  try {
    rememberToast(text);
    if (process.platform === 'win32') writeToCompanion(text, onAbsent);
  } catch (error) {
    hostLog.error(`[sendMessagetoNotificationApp] : ${stackOf(error)}`);
  }
}

/** Asks the notification companion, the program that shows toasts on Windows, to make the app's tray icon visible. */
export function focusAppInSystemTry(): void {
  if (process.platform !== 'win32') return;
  try {
    hostLog.info('----------------[startNotificationEXE focusAppInSystemTry] : 1 ');
    sendMessagetoNotificationApp(JSON.stringify({ TYPE: 'FOCUSAPP', PATH: process.execPath }));
  } catch (error) {
    hostLog.error(`[focusAppInSystemTry] : ${stackOf(error)}`);
  }
}

export function installToastForwardHandler(): void {
  onPageMessage('notificationnet', z.tuple([z.string()]), (_event, text) => {
    hostLog.info(`[main/ipc] notificationnet RECEIVE IPC = ${redactForLog(text)}`);
    sendMessagetoNotificationApp(text, () => showSystemToast(text));
  });
}
