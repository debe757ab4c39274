import { mainPageUrl } from '../startup/hostPaths';
import { type BrowserWindow, ipcMain } from './fakeElectron';

/** Sends a message or a request from the page of this window, and returns the response to a request. */
export async function fromPage(win: BrowserWindow, channel: string, ...values: unknown[]): Promise<unknown> {
  const event = { sender: win.webContents, senderFrame: { url: mainPageUrl(), parent: null } };
  const handler = ipcMain.requests.get(channel);
  if (handler) return handler(event, ...values);
  if (!ipcMain.emit(channel, event, ...values)) throw new Error(`nobody listens to ${channel}`);
  // Message listeners are asynchronous. This gives them time for one short step, but not for slow work, such as reading
  // a file.
  await Promise.resolve();
}
