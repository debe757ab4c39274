import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { sessionNumber } from '../foundation/session/sessionLife';
import { openInBrowser } from '../foundation/utils/openInBrowser';
import { webviewToken } from '../server/authService';

const opening = new Set<string>();

/**
 * Opens a URL in the browser. If it leads to the company's website, a one-time link signs the user in. A link with the
 * session token would stay in the browser's history.
 */
export async function openTenantLink(address: string, token: string | null | undefined): Promise<void> {
  if (!isDesktopBuild) return openInBrowser(address);
  if (opening.has(address)) return;
  const session = sessionNumber();
  opening.add(address);
  const link = await webviewToken(token, address).finally(() => opening.delete(address));
  if (sessionNumber() === session) await openInBrowser(link);
}
