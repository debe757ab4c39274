import { type BrowserWindow, type IpcMainEvent, ipcMain } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import { hostLog } from '../../hostLog';

const LONGEST_WAIT_MS = 2500;

/** Asks the page to copy its image to the clipboard. Resolves after a timeout as well, so that the window can close. */
export function syncClipboard(win: BrowserWindow, limitMs = LONGEST_WAIT_MS): Promise<void> {
  if (win.isDestroyed()) return Promise.resolve();
  const page = win.webContents;
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer);
      ipcMain.off(channels.editorClipboardSynced, onSynced);
      resolve();
    };
    const onSynced = ({ sender }: IpcMainEvent) => {
      if (sender === page) end();
    };
    const timer = setTimeout(() => {
      hostLog.warn('[screencapture:editor] clipboard refresh timed out; closing anyway');
      end();
    }, limitMs);
    ipcMain.on(channels.editorClipboardSynced, onSynced);
    page.send(channels.editorSyncClipboard);
  });
}
