import { app } from 'electron';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';

/**
 * Schemes for which the app registers itself with the system. `handleDeepLink` also accepts links with one other
 * scheme.
 */
export const LINK_SCHEMES: readonly string[] = ['zazizivirudivova'];

/**
 * Returns the program and the arguments with which Windows opens a link in an unpackaged app. Without them, Windows
 * would start Electron without the app. Empty in all other cases.
 */
function startedWith(): [program?: string, args?: string[]] {
  if (process.platform !== 'win32' || app.isPackaged) return [];
  const data = app.commandLine.getSwitchValue('data-folder');
  return [process.execPath, [app.getAppPath(), ...(data ? [`--data-folder=${data}`] : [])]];
}

export function registerLinkSchemes(): void {
  const program = startedWith();
  for (const scheme of LINK_SCHEMES) {
    try {
      const wasDefault = app.isDefaultProtocolClient(scheme, ...program);
      const setAsDefault = app.setAsDefaultProtocolClient(scheme, ...program);
      const isDefaultNow = app.isDefaultProtocolClient(scheme, ...program);
      hostLog.info(
        `[deep-link] scheme=${scheme} wasDefault=${wasDefault} setAsDefault=${setAsDefault} isDefaultNow=${isDefaultNow}`,
      );
    } catch (error) {
      hostLog.error(`[deep-link] registering ${scheme} failed: ${stackOf(error)}`);
    }
  }
}
