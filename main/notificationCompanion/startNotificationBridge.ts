import { hostLog } from '../hostLog';
import { ownPipeName, pipePath } from './companionPipe';
import { notificationExeTimerStart } from './companionWatch';
import { handleNotificationPipeMessage } from './handleNotificationPipeMessage';
import { sendMessagetoNotificationApp } from './sendMessagetoNotificationApp';
import { startNotificationEXE } from './startNotificationEXE';
import { createPipeServer } from './startPipeServer';

const PING_MS = 5000;

const serve = createPipeServer(handleNotificationPipeMessage);

function startPipeServer(): void {
  if (process.platform === 'win32') serve(pipePath(ownPipeName));
}

/** Starts the communication with the notification companion, a separate program that shows toasts on Windows. */
export function startNotificationBridge(): void {
  if (process.platform !== 'win32') return;
  setInterval(() => sendMessagetoNotificationApp('{"TYPE":"PING"}'), PING_MS).unref();
  hostLog.info(`[PIPE_SERVER_NAME] : ${ownPipeName}`);
  startPipeServer();
  notificationExeTimerStart(() => {
    startPipeServer();
    startNotificationEXE();
  });
}
