import { BrowserWindow, type IpcMainEvent, type IpcMainInvokeEvent } from 'electron';
import { hostState } from '../startup/hostState';

/**
 * True for the page in the main window or in a note window. False for frames inside the page, because they may show
 * other websites.
 */
export function isAppPage({ sender, senderFrame }: IpcMainEvent | IpcMainInvokeEvent): boolean {
  if (!senderFrame || senderFrame.parent) return false;
  const win = BrowserWindow.fromWebContents(sender);
  return win !== null && (win === hostState.mainWindow || hostState.noteWindows?.isNoteWindow(win) === true);
}
