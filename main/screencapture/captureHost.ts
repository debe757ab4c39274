import { type BrowserWindow, type IpcMainEvent, type IpcMainInvokeEvent, ipcMain } from 'electron';
import { isAreaCaptureCancelled } from '../../common/captureValues';
import { isDiskFull } from '../../common/isDiskFull';
import { guarded, stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { hostTranslator } from '../hostTranslator';
import { fromOwnPage, mayUse, type SenderRule } from '../ipc/pageMessages';
import { isServedFile } from '../servedFiles';

type PayloadTest<Payload> = (value: unknown) => value is Payload;

let getMainWindow: () => BrowserWindow | null = () => null;

export function setCaptureMainWindow(getter: () => BrowserWindow | null): void {
  getMainWindow = getter;
}

/** The live main window, or none. */
export function captureMainWindow(): BrowserWindow | null {
  const win = getMainWindow();
  return win && !win.isDestroyed() ? win : null;
}

/** For channels that carry nothing: whatever a page sends along is ignored. */
export const noPayload = (_value: unknown): _value is undefined => true;

/** Only the page of this window, which the host built and loaded itself. */
export const fromWindow =
  (getWindow: () => BrowserWindow | null | undefined): SenderRule =>
  ({ sender }) => {
    const win = getWindow();
    return !!win && !win.isDestroyed() && sender === win.webContents;
  };

/** The members by which a payload names a file that is to be read, sent or opened. */
const fileMembers = ['path', 'savedPath', 'sourcePath', 'videoPath'] as const;

/** Whatever a page names must be a capture or one of the person's own files. */
function namesServedFiles(payload: unknown): boolean {
  const named = (payload ?? {}) as Partial<Record<(typeof fileMembers)[number], unknown>>;
  return fileMembers.every((member) => {
    const path = named[member];
    return typeof path !== 'string' || path === '' || isServedFile(path);
  });
}

/**
 * Answers a capture request. A payload that fails its test is refused with the fixed message that pages know, before
 * anything has happened; a failure later reaches the page with its own message.
 */
export function handleCapture<Payload>(
  channel: string,
  test: PayloadTest<Payload>,
  refusal: string,
  run: (payload: Payload, event: IpcMainInvokeEvent) => unknown,
  from: SenderRule = fromOwnPage,
): void {
  ipcMain.handle(channel, async (event, payload: unknown) => {
    if (!mayUse(channel, from, event)) throw new Error(`${channel}: refused`);
    if (!test(payload)) throw new Error(refusal);
    if (!namesServedFiles(payload)) throw new Error(`${channel}: not a capture, nor a file that the person has chosen`);
    try {
      return await run(payload, event);
    } catch (error) {
      if (!isAreaCaptureCancelled(error)) hostLog.error(`[screencapture] ${channel} ${stackOf(error)}`);
      // Pages show the words of a failure, and these are the system's.
      throw isDiskFull(error) ? new Error(hostTranslator.__('capture_disk_full')) : error;
    }
  });
}

/** Listens to a one-way capture message; what fails its test is dropped. */
export function onCapture<Payload>(
  channel: string,
  test: PayloadTest<Payload>,
  run: (payload: Payload, event: IpcMainEvent) => unknown,
  from: SenderRule = fromOwnPage,
): void {
  const take = guarded(`[screencapture] ${channel}`, (event: IpcMainEvent, payload: unknown) => {
    if (mayUse(channel, from, event) && test(payload) && namesServedFiles(payload)) return run(payload, event);
  });
  ipcMain.on(channel, take);
}
