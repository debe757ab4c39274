import { urlScheme } from '../../foundation/identity/appIdentity';
import { releaseTab } from '../../foundation/session/tabPerson';

/** Leaves the app in a browser tab and opens the company's website. */
export function goToSite(): void {
  releaseTab();
  // This tab now shows the company's website, so it loses its name. The website opens the chat in the tab with that
  // name, and would otherwise replace itself with the chat.
  window.name = '';
  location.replace(`${urlScheme}://${location.host}/`);
}
