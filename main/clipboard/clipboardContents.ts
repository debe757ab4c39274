/*
 * Tells whether the clipboard holds text or files, with errors logged and answered as false.
 */
import { clipboard } from 'electron';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';

const fileFormats = [
  'text/uri-list',
  'electron application/osclipboard;format="public.file-url"',
  'electron application/osclipboard;format="FileNameW"',
];

/** A clipboard that can't be read counts as empty. */
async function orNo(read: () => Promise<boolean>): Promise<boolean> {
  try {
    return await read();
  } catch (error) {
    hostLog.error(`[clipboard] ${stackOf(error)}`);
    return false;
  }
}

export const clipboardHasText = (): Promise<boolean> => orNo(async () => (await clipboard.readText()) !== '');
/**
 * One matching format is enough. The formats are checked together, so an error in one of them
 * makes the whole answer false.
 */
export const clipboardHasFiles = (): Promise<boolean> =>
  orNo(async () => (await Promise.all(fileFormats.map((format) => clipboard.has(format)))).includes(true));
