import { clipboard } from 'electron';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';

const fileFormats = ['text/uri-list', 'public.file-url', 'FileNameW'];

/** A clipboard that can't be read counts as empty. */
function orNo(read: () => boolean): boolean {
  try {
    return read();
  } catch (error) {
    hostLog.error(`[clipboard] ${stackOf(error)}`);
    return false;
  }
}

export const clipboardHasText = (): boolean => orNo(() => clipboard.readText() !== '');
export const clipboardHasFiles = (): boolean =>
  orNo(() => clipboard.availableFormats().some((format) => fileFormats.includes(format)));
