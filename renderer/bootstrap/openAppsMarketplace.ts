/*
 * Builds the page's address from the company's domain and the path in the bootstrap data, and
 * opens it with the session's token. Failures are logged and not passed on.
 */
import { log } from '../foundation/log/log';
import { AppNav } from '../foundation/session/AppNav';
import type { AppThunk } from '../foundation/store/store';
import { openTenantLink } from '../links/openTenantLink';
import { selectBootstrapBusiness } from './bootstrapSelectors';

/** Opens the page on which an administrator enables the company's apps. */
export const openAppsMarketplace = (): AppThunk<Promise<void>> => async (_dispatch, getState) => {
  const path = selectBootstrapBusiness(getState())?.appsMarketplacePath ?? '/admin/app_marketplace';
  const { Domain } = AppNav.Get();
  // The path must start with exactly one slash: "/admin" passes, but "admin" and "//admin" don't.
  // Otherwise, it could change the host part of the address.
  if (!Domain || !/^\/(?![/\\])/.test(path)) return;
  try {
    await openTenantLink(`https://${Domain}${path}`, getState().auth.sessionId);
  } catch (failure) {
    log.error('[desktopBootstrap] open marketplace', (failure as Error)?.message);
  }
};
