import { connectX11 } from '../x11/connectX11';
import { PICKED_SOURCE } from './chromium/chromiumCommand';
import { hideSharingNotice } from './hideSharingNotice';
import { ipcMain } from './ipcMain';
import { sourceChannels } from './page/pageScripts';
import type { WebContents } from './WebContents';

const TITLE_PROPERTIES = ['_NET_WM_NAME', 'WM_NAME'];

/** In WM_STATE, as window managers write it. */
const SHOWN = 1;

/** What gives the windows their own titles back, by their ids. */
const offered = new Map<number, () => void>();

/**
 * Chromium opens no source by its id, but one by its title. A window gets that title for the moment in which the page
 * asks for its stream.
 */
async function offerWindow(window: number): Promise<void> {
  const connection = await connectX11();
  if (!connection || !window) return;
  offered.get(window)?.();
  // Chromium would wait for ever for a window that it doesn't see.
  const [state] = await connection.numbers(window, 'WM_STATE');
  if (state !== SHOWN) throw new Error('The window is closed or minimised.');
  const titles = await Promise.all(
    TITLE_PROPERTIES.map(async (name) => ({ name, title: await connection.property(window, name) })),
  );
  const write = (name: string, text: Buffer) => connection.setProperty(window, name, 'UTF8_STRING', 8, text);
  for (const name of TITLE_PROPERTIES) write(name, Buffer.from(PICKED_SOURCE));
  offered.set(window, () => {
    offered.delete(window);
    for (const { name, title } of titles) write(name, title?.data ?? Buffer.alloc(0));
  });
}

const windowOf = (id: string) => Number(/^window:(\d+):/.exec(id)?.[1] ?? 0);

ipcMain.handle(sourceChannels.offer, async ({ sender }: { sender: WebContents }, id: string) => {
  await offerWindow(windowOf(id));
  void hideSharingNotice(sender.getURL());
  // Chromium gives a stream only to a page that the person has just touched; the command may have come from elsewhere.
  await sender.executeJavaScript('0', true);
});
ipcMain.on(sourceChannels.release, (_event, id: string) => offered.get(windowOf(id))?.());
