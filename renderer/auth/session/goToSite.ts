import { urlScheme } from '../../foundation/identity/appIdentity';
import { releaseTab } from '../../foundation/session/tabPerson';

/** Where a browser tab belongs when nobody is signed in to it. */
export function goToSite(): void {
  releaseTab();
  // The site opens the chat by that name, and would open itself.
  window.name = '';
  location.replace(`${urlScheme}://${location.host}/`);
}
