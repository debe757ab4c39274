import type { WebContents } from 'electron';
import { isWebAddress } from './isWebAddress';
import { openExternalGuarded } from './openExternalGuarded';

/** Lets a remote page navigate to any website. Before a link starts another program, the user is asked. */
export function keepToWeb(page: WebContents): void {
  const guard = (event: { url: string; defaultPrevented: boolean; preventDefault: () => void }) => {
    if (event.defaultPrevented || isWebAddress(event.url)) return;
    event.preventDefault();
    void openExternalGuarded(event.url);
  };
  page.on('will-navigate', guard);
  page.on('will-redirect', guard);
  // Lets the window close even if its page wants to ask the user first. Nobody would see that question, and the app
  // would stay open.
  page.on('will-prevent-unload', (event) => event.preventDefault());
}
