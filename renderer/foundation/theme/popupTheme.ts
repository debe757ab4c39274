import { log } from '../log/log';
import { platform } from '../platform/platform';
import { popupThemeTokens } from './themeMaps';

export const DARK_CLASS = 'client-theme--dark';

/** Sends the page's colours to the host, so that the host's toasts look like the page. */
export function popupTheme(): void {
  try {
    if (!document.body) return;
    const style = getComputedStyle(document.body);
    const colours = Object.entries(popupThemeTokens).map(([field, name]) => [
      field,
      style.getPropertyValue(name).trim(),
    ]);
    const dark = document.body.classList.contains(DARK_CLASS);
    platform.ipc.send('zozuri:setToastTheme', { dark, ...Object.fromEntries(colours) });
  } catch (error) {
    log.warn('[popupTheme]', (error as Error).message);
  }
}
