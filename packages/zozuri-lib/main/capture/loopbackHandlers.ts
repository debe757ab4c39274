import { desktopCapturer, type IpcMainInvokeEvent, ipcMain } from 'electron';
import { messageOf } from '../../../../common/messageOf';
import { zozuriChannels as channels } from '../../../../common/zozuri/zozuriChannels';
import type { LibraryLog } from '../libraryLog';
import type { CaptureEngineOptions } from './captureOptions';

const listScreens = () => desktopCapturer.getSources({ types: ['screen'], thumbnailSize: { width: 1, height: 1 } });

let isInstalled = false;

/**
 * Lets the main page record the computer's sound. Except on Linux, this sound is available only together with a shared
 * screen, whose video is discarded.
 */
export function installLoopbackHandlers(log: LibraryLog, accepts: CaptureEngineOptions['accepts'] = () => true): void {
  if (isInstalled) return;
  isInstalled = true;
  const handle = (channel: string, handler: (event: IpcMainInvokeEvent) => unknown) =>
    ipcMain.handle(channel, (event) => {
      if (!accepts(event, channel)) throw new Error(`${channel}: refused`);
      return handler(event);
    });

  handle(channels.getDesktopSources, () => listScreens().catch(() => []));

  handle(channels.enableLoopbackAudio, ({ sender, senderFrame }) => {
    const asking = senderFrame?.url;
    sender.session.setDisplayMediaRequestHandler(async ({ frame }, grant) => {
      try {
        // Other pages use the same Electron session, but must not get the computer's sound.
        if (!frame || frame.url !== asking) throw new Error('another page asked');
        // Linux can share the sound without a screen, but other systems can't.
        const [screen] = process.platform === 'linux' ? [] : await listScreens();
        if (!screen && process.platform !== 'linux') throw new Error('No screen sources available');
        grant({ ...(screen && { video: screen }), audio: 'loopback' });
      } catch (error) {
        log.error(`[zozuri] loopback grant failed: ${messageOf(error)}`);
        grant({});
      }
    });
  });

  handle(channels.disableLoopbackAudio, ({ sender }) => sender.session.setDisplayMediaRequestHandler(null));
}
