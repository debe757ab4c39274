import { BrowserWindow, type IpcMainEvent, type IpcMainInvokeEvent } from 'electron';
import { hostState } from '../startup/hostState';

/** The main window's page or a note window's, speaking for itself: a frame inside it is somebody else's content. */
export function isAppPage({ sender, senderFrame }: IpcMainEvent | IpcMainInvokeEvent): boolean {
  if (!senderFrame || senderFrame.parent) return false;
  const win = BrowserWindow.fromWebContents(sender);
  return win !== null && (win === hostState.mainWindow || hostState.noteWindows?.isNoteWindow(win) === true);
}
