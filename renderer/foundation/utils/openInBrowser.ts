import { isDesktopBuild } from '../identity/buildKind';
import { log } from '../log/log';
import { platform } from '../platform/platform';
import { showToast } from './showToast';

/** Opens an address outside the window, and says so when the desktop has nothing to open it with. */
export async function openInBrowser(address: string): Promise<void> {
  // What another program opens, such as a phone number, the window's guard lets through or asks about.
  if (!isDesktopBuild || !/^(?:https?|mailto):/i.test(address)) {
    window.open(address, '_blank', 'noopener');
    return;
  }
  try {
    await platform.shell.openExternal(address);
  } catch (failure) {
    log.error('[openInBrowser]', (failure as Error)?.message);
    showToast('browser_not_opened', 'error', { autoClose: 6000 });
  }
}
