import { isDesktopBuild } from '../identity/buildKind';
import { log } from '../log/log';
import { platform } from '../platform/platform';
import { showToast } from './showToast';

/** Opens an address outside the app. Shows a message if that fails. */
export async function openInBrowser(address: string): Promise<void> {
  // The host process decides whether to open links to other programs, such as phone numbers, or to ask.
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
