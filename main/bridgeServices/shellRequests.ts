/*
 * Opens addresses and files outside the app for a page, through operations that
 * `installBridgeServices` looks up by name. The arguments come from the page as unknown values, so
 * each operation checks its own before it calls `shell`. A refused one is logged and opens
 * nothing, but the call still ends without an error.
 */
import { shell } from 'electron';
import { isFileAccessGranted } from '../grantedFiles';
import { logBridgeFailure, Refusal } from './logBridgeFailure';

const privacyPanes = ['ScreenCapture', 'Microphone', 'Camera'].map(
  (pane) => `x-apple.systempreferences:com.apple.preference.security?Privacy_${pane}`,
);

/**
 * True for the addresses that pages may open outside the app: websites, mail and pages of the system's settings. Other
 * schemes could start any program.
 */
export function isAllowedExternalUrl(address: unknown): address is string {
  return (
    typeof address === 'string' && (/^(https?|mailto|ms-settings):/i.test(address) || privacyPanes.includes(address))
  );
}

function isPath(name: string, path: unknown): path is string {
  const isText = typeof path === 'string' && path !== '';
  if (isText && isFileAccessGranted(path)) return true;
  logBridgeFailure(name, new Refusal(isText ? 'refused a file that is not the person’s' : 'refused non-string path'));
  return false;
}

export const shellRequests: Record<string, (...values: unknown[]) => unknown> = {
  async 'shell.openExternal'(address) {
    if (isAllowedExternalUrl(address)) await shell.openExternal(address);
    else logBridgeFailure('shell.openExternal', new Refusal(`refused url: ${typeof address}`));
  },
  'shell.openPath': (path) => (isPath('shell.openPath', path) ? shell.openPath(path) : ''),
  'shell.showItemInFolder'(path) {
    if (isPath('shell.showItemInFolder', path)) shell.showItemInFolder(path);
  },
};
