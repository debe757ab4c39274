import type { WebContents } from 'electron';
import { isWebAddress } from './isWebAddress';
import { openExternalGuarded } from './openExternalGuarded';

/** A remote page goes where it likes on the web; links that start other programs are asked about first. */
export function keepToWeb(page: WebContents): void {
  const guard = (event: { url: string; defaultPrevented: boolean; preventDefault: () => void }) => {
    if (event.defaultPrevented || isWebAddress(event.url)) return;
    event.preventDefault();
    void openExternalGuarded(event.url);
  };
  page.on('will-navigate', guard);
  page.on('will-redirect', guard);
  // Who closes the window means it, and nobody would see the page's question: it would only keep the application open.
  page.on('will-prevent-unload', (event) => event.preventDefault());
}
