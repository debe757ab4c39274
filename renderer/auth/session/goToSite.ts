import { urlScheme } from '../../foundation/identity/appIdentity';
import { releaseTab } from '../../foundation/session/tabPerson';

/** Leaves the chat in a browser tab and opens the company's site. */
export function goToSite(): void {
  releaseTab();
  // The site opens the chat in the window with this name. Without the reset, that would be the site's own window.
  window.name = '';
  location.replace(`${urlScheme}://${location.host}/`);
}
