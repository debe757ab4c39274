import { session } from 'electron';
import type { HostLog } from '../hostLog';
import { setTenantOrigin } from '../links/navigationGuard';

const LOGIN_COOKIE = '_morel_session_id';

/**
 * Sets a cookie that signs the user in on the tenant's website, for example in call windows. The cookie lasts until the
 * app quits.
 */
export async function setLoginCookie(log: HostLog, token: unknown, domain: unknown): Promise<void> {
  log.info(`setLoginCookie ${typeof token}`);
  const tenant = typeof domain === 'string' ? domain : '';
  const address = tenant.trim() ? URL.parse(`https://${tenant.trim()}`) : null;
  if (address?.host) setTenantOrigin(address.origin);
  if (!address || typeof token !== 'string' || !token || token === 'null') return;
  try {
    await session.defaultSession.cookies.set({
      url: address.origin,
      name: LOGIN_COOKIE,
      value: token,
      // A cookie's domain must not contain a port, so `hostname` is used instead of `host`.
      domain: address.hostname,
      path: '/',
      secure: true,
      httpOnly: true,
    });
    log.info('[setLoginCookie] mainWindow: cookie set');
  } catch (error) {
    log.error('[setLoginCookie] mainWindow: ', error);
  }
}

/** Called on sign-out. Deletes the login cookie and the cache, which contains what the user has read. */
export async function clearLoginData(log: HostLog): Promise<void> {
  const { cookies } = session.defaultSession;
  try {
    const left = await cookies.get({ name: LOGIN_COOKIE });
    const addresses = left.map(({ domain, path }) => `https://${domain?.replace(/^\./, '')}${path}`);
    await Promise.all(addresses.map((address) => cookies.remove(address, LOGIN_COOKIE)));
    await session.defaultSession.clearCache();
  } catch (error) {
    log.error('[clearLoginData]', error);
  }
}
