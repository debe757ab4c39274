import { mainPageUrl } from '../startup/hostPaths';
import { type BrowserWindow, ipcMain } from './fakeElectron';

/** A message or a request as the page of this window sends it; answers what the page is answered. */
export async function fromPage(win: BrowserWindow, channel: string, ...values: unknown[]): Promise<unknown> {
  const event = { sender: win.webContents, senderFrame: { url: mainPageUrl(), parent: null } };
  const handler = ipcMain.requests.get(channel);
  if (handler) return handler(event, ...values);
  if (!ipcMain.emit(channel, event, ...values)) throw new Error(`nobody listens to ${channel}`);
  // A listener works on after it has heard; what it does at once is done by then.
  await Promise.resolve();
}
