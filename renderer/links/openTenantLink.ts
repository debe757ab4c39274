import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { sessionNumber } from '../foundation/session/sessionLife';
import { openInBrowser } from '../foundation/utils/openInBrowser';
import { webviewToken } from '../server/authService';

const opening = new Set<string>();

/**
 * Opens a URL in the browser. If it leads to the company's website, the user is signed in there by a link that works
 * only once. The session token itself must not be in the URL, because it would stay in the browser's history. If the
 * app itself runs in a browser tab, the user is already signed in on the website, so the URL is opened unchanged.
 */
export async function openTenantLink(address: string, token: string | null | undefined): Promise<void> {
  if (!isDesktopBuild) return openInBrowser(address);
  if (opening.has(address)) return;
  const session = sessionNumber();
  opening.add(address);
  const link = await webviewToken(token, address).finally(() => opening.delete(address));
  if (sessionNumber() === session) await openInBrowser(link);
}
