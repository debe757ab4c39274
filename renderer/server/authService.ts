import { z } from 'zod';
import { currentDomain } from '../foundation/addresses';
import { urlScheme } from '../foundation/identity/appIdentity';
import { isTenantHost } from '../foundation/isTenantUrl';
import { log } from '../foundation/log/log';
import { sleep } from '../foundation/utils/timing';
import { apiEndpoints } from './apiEndpoints';
import { transactions } from './transactions';

export const webviewTokenSchema = z.looseObject({
  webview_token: z.string().min(1),
  expires_in: z.number().optional(),
});

const TAG = '[authService/webviewToken]';
/**
 * Milliseconds to wait for the token that signs the user in on the website. After that, the link that the user clicked
 * opens without a token, and the website asks them to sign in.
 */
const LONGEST_WAIT_MS = 4000;

/** Returns the path, query and hash of an address on the tenant's host. Null for other hosts. */
function tenantPathOf(address: string, domain: string): string | null {
  const page = address && domain ? URL.parse(address, `${urlScheme}://${domain}`) : null;
  if (!page || !/^https?:$/.test(page.protocol) || !isTenantHost(page.host, domain.toLowerCase())) return null;
  // After the sign-in, the browser is redirected to this path. If the path began with "//", the browser would open
  // another host, so such a path is rejected.
  return page.pathname.startsWith('//') ? null : `${page.pathname}${page.search}${page.hash}`;
}

/**
 * Returns a one-time link that opens a page of the tenant's website with the user signed in. Returns the address
 * unchanged for other websites and when there is no token.
 */
export async function webviewToken(sessionToken: string | null | undefined, address: string): Promise<string> {
  const domain = currentDomain();
  const path = tenantPathOf(address, domain);
  if (path === null || !sessionToken) return address;
  try {
    const asked = transactions.postRequest(apiEndpoints.webviewToken, {}, sessionToken);
    const checked = webviewTokenSchema.safeParse(await Promise.race([asked, sleep(LONGEST_WAIT_MS)]));
    if (!checked.success) {
      log.warn(`${TAG} unexpected response shape`);
      return address;
    }
    const token = encodeURIComponent(checked.data.webview_token);
    return `${urlScheme}://${domain}/m/login/native?token=${token}&return_to=${encodeURIComponent(path)}`;
  } catch (failure) {
    const { message, error } = (failure ?? {}) as { message?: string; error?: unknown };
    log.error(TAG, message ?? error);
    return address;
  }
}
