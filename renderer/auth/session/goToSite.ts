import { urlScheme } from '../../foundation/identity/appIdentity';
import { releaseTab } from '../../foundation/session/tabUserId';

/** Leaves the app in a browser tab and opens the company's website. */
export function goToSite(): void {
  releaseTab();
  // The company's website finds the chat's tab by its name. This tab must lose the name, because the chat would
  // otherwise replace the website.
  window.name = '';
  location.replace(`${urlScheme}://${location.host}/`);
}
