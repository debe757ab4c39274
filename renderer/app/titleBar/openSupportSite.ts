import { AppNav } from '../../foundation/session/AppNav';
import { openInBrowser } from '../../foundation/utils/openInBrowser';
import { createCaseUrl } from '../../foundation/utils/tenantLinks';
import { openTenantLink } from '../../links/openTenantLink';

/** Opens the support page. A signed-in user is signed in there too. */
export function openSupportSite(isSignedIn: boolean): void {
  const { Domain, SessionId } = AppNav.Get();
  const address = createCaseUrl(isSignedIn);
  if (isSignedIn && SessionId && Domain) openTenantLink(address, SessionId);
  else void openInBrowser(address);
}
