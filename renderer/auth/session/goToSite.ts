import { urlScheme } from '../../foundation/identity/appIdentity';
import { releaseTab } from '../../foundation/session/tabPerson';

/** Leaves the app in a browser tab and opens the company's website. */
export function goToSite(): void {
  releaseTab();
  // The company's website finds the chat's tab by the tab's name. This tab now shows the website, so its name is
  // removed. Otherwise, the chat would open here and replace the website.
  window.name = '';
  location.replace(`${urlScheme}://${location.host}/`);
}
