import type { WebContents } from 'electron';
import { isWebAddress } from './isWebAddress';
import { openExternalGuarded } from './openExternalGuarded';

/** Lets a remote page navigate to any website. `openExternalGuarded` decides about all other links. */
export function keepToWeb(page: WebContents): void {
  const guard = (event: { url: string; defaultPrevented: boolean; preventDefault: () => void }) => {
    if (event.defaultPrevented || isWebAddress(event.url)) return;
    event.preventDefault();
    void openExternalGuarded(event.url);
  };
  page.on('will-navigate', guard);
  page.on('will-redirect', guard);
  // Lets the window close even if its page wants to ask the user first. That question would never appear, and the
  // window would keep the app from quitting.
  page.on('will-prevent-unload', (event) => event.preventDefault());
}
