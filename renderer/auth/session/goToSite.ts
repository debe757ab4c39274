import { urlScheme } from '../../foundation/identity/appIdentity';
import { releaseTab } from '../../foundation/session/tabPerson';

/** Leaves the app in a browser tab and opens the company's website. */
export function goToSite(): void {
  releaseTab();
  // The company's website opens the chat in the tab with this name. This tab must lose it, because the chat would
  // otherwise replace the website.
  window.name = '';
  location.replace(`${urlScheme}://${location.host}/`);
}
