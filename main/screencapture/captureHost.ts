import { type BrowserWindow, type IpcMainEvent, type IpcMainInvokeEvent, ipcMain } from 'electron';
import { isAreaCaptureCancelled } from '../../common/captureValues';
import { isDiskFull } from '../../common/isDiskFull';
import { isFileAccessGranted } from '../grantedFiles';
import { guarded, stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { hostTranslator } from '../hostTranslator';
import { canUseChannel, fromOwnPage, type SenderRule } from '../ipc/pageMessages';

type PayloadTest<Payload> = (value: unknown) => value is Payload;

let getMainWindow: () => BrowserWindow | null = () => null;

export function setCaptureMainWindow(getter: () => BrowserWindow | null): void {
  getMainWindow = getter;
}

/** Returns the main window. Null before it has opened and after it has closed. */
export function captureMainWindow(): BrowserWindow | null {
  const win = getMainWindow();
  return win && !win.isDestroyed() ? win : null;
}

/** Payload check for channels that need no payload. Accepts any value, because it isn't used. */
export const noPayload = (_value: unknown): _value is undefined => true;

/** Accepts messages only from the page of this window. */
export const fromWindow =
  (getWindow: () => BrowserWindow | null | undefined): SenderRule =>
  ({ sender }) => {
    const win = getWindow();
    return !!win && !win.isDestroyed() && sender === win.webContents;
  };

/** Payload fields that contain a file path. The request is rejected if the page has no access to the file. */
const fileMembers = ['path', 'savedPath', 'sourcePath', 'videoPath'] as const;

/** True when every path in the payload is a capture or a file that the user has chosen. */
function namesGrantedFiles(payload: unknown): boolean {
  const named = (payload ?? {}) as Partial<Record<(typeof fileMembers)[number], unknown>>;
  return fileMembers.every((member) => {
    const path = named[member];
    return typeof path !== 'string' || path === '' || isFileAccessGranted(path);
  });
}

/** Handles requests from pages. `refusal` is the error message that the page gets if the payload is invalid. */
export function handleCapture<Payload>(
  channel: string,
  test: PayloadTest<Payload>,
  refusal: string,
  run: (payload: Payload, event: IpcMainInvokeEvent) => unknown,
  from: SenderRule = fromOwnPage,
): void {
  ipcMain.handle(channel, async (event, payload: unknown) => {
    if (!canUseChannel(channel, from, event)) throw new Error(`${channel}: refused`);
    if (!test(payload)) throw new Error(refusal);
    if (!namesGrantedFiles(payload))
      throw new Error(`${channel}: not a capture, nor a file that the person has chosen`);
    try {
      return await run(payload, event);
    } catch (error) {
      if (!isAreaCaptureCancelled(error)) hostLog.error(`[screencapture] ${channel} ${stackOf(error)}`);
      // Pages show the error message to the user. The system's own message for a full disk is technical and not
      // translated.
      throw isDiskFull(error) ? new Error(hostTranslator.__('capture_disk_full')) : error;
    }
  });
}

/** Listens to one-way messages from pages. An invalid payload is ignored. */
export function onCapture<Payload>(
  channel: string,
  test: PayloadTest<Payload>,
  run: (payload: Payload, event: IpcMainEvent) => unknown,
  from: SenderRule = fromOwnPage,
): void {
  const take = guarded(`[screencapture] ${channel}`, (event: IpcMainEvent, payload: unknown) => {
    if (canUseChannel(channel, from, event) && test(payload) && namesGrantedFiles(payload)) return run(payload, event);
  });
  ipcMain.on(channel, take);
}
