import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { sessionNumber } from '../foundation/session/sessionLife';
import { openInBrowser } from '../foundation/utils/openInBrowser';
import { webviewToken } from '../server/authService';

/** Milliseconds that the browser may need to appear. Until then, users click again because they see nothing. */
const BROWSER_START_MS = 2000;

/** Addresses that were opened a moment ago. Another click on them is ignored. */
const opening = new Set<string>();

/**
 * Opens a URL in the browser. If it leads to the company's website, a one-time link signs the user in. A link with the
 * session token would stay in the browser's history. A second click shortly after the first is ignored. Otherwise, a
 * double click on "Join" would join an online meeting twice.
 */
export async function openTenantLink(address: string, token: string | null | undefined): Promise<void> {
  if (opening.has(address)) return;
  const session = sessionNumber();
  opening.add(address);
  // In a browser tab, the user is already signed in. The new tab must open at once, or the browser would block it.
  const link = isDesktopBuild ? await webviewToken(token, address) : address;
  setTimeout(() => opening.delete(address), BROWSER_START_MS);
  if (sessionNumber() === session) await openInBrowser(link);
}
