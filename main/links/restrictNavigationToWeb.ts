import type { WebContents } from 'electron';
import { isWebAddress } from './isWebAddress';
import { openExternalGuarded } from './openExternalGuarded';

/** Lets a remote page navigate to any website. All other links are passed to `openExternalGuarded`. */
export function restrictNavigationToWeb(page: WebContents): void {
  const guard = (event: { url: string; defaultPrevented: boolean; preventDefault: () => void }) => {
    if (event.defaultPrevented || isWebAddress(event.url)) return;
    event.preventDefault();
    void openExternalGuarded(event.url);
  };
  page.on('will-navigate', guard);
  page.on('will-redirect', guard);
  // Lets the window close even if its page wants to ask the user first. The app can't show that question, so the window
  // would stay open and keep the app from quitting.
  page.on('will-prevent-unload', (event) => event.preventDefault());
}
