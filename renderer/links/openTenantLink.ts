import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { sessionNumber } from '../foundation/session/sessionLife';
import { openInBrowser } from '../foundation/utils/openInBrowser';
import { webviewToken } from '../server/authService';

const opening = new Set<string>();

/**
 * Opens an address in the browser. On a page of the tenant, the user is signed in by a link that works only once,
 * because the session's own token would stay in the browser's history. In the browser build, the new tab already shares
 * the sign-in.
 */
export async function openTenantLink(address: string, token: string | null | undefined): Promise<void> {
  if (!isDesktopBuild) return openInBrowser(address);
  if (opening.has(address)) return;
  const session = sessionNumber();
  opening.add(address);
  const link = await webviewToken(token, address).finally(() => opening.delete(address));
  if (sessionNumber() === session) await openInBrowser(link);
}
