import { AppNav } from '../../foundation/session/AppNav';
import { openInBrowser } from '../../foundation/utils/openInBrowser';
import { createCaseUrl } from '../../foundation/utils/tenantLinks';
import { openTenantLink } from '../../links/openTenantLink';

/** Where a case is opened on the web; a signed-in person arrives there signed in. */
export function openSupportSite(isSignedIn: boolean): void {
  const { Domain, SessionId } = AppNav.Get();
  const address = createCaseUrl(isSignedIn);
  if (isSignedIn && SessionId && Domain) openTenantLink(address, SessionId);
  else void openInBrowser(address);
}
