import { urlScheme } from '../../foundation/identity/appIdentity';
import { releaseTab } from '../../foundation/session/tabPerson';

/** Leaves the app in a browser tab and opens the company's website. */
export function goToSite(): void {
  releaseTab();
  // The website opens the app in the window with this name. If this window kept the name, the app would replace the
  // website.
  window.name = '';
  location.replace(`${urlScheme}://${location.host}/`);
}
