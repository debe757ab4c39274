import { AppNav } from '../foundation/session/AppNav';
import type { AppThunk } from '../foundation/store/store';
import { openTenantWebPage } from '../links/openLink';
import { selectBootstrapBusiness } from './bootstrapSelectors';

/** Where an administrator turns the company's apps on. */
export const openAppsMarketplace = (): AppThunk => (_dispatch, getState) => {
  const path = selectBootstrapBusiness(getState())?.appsMarketplacePath ?? '/admin/app_marketplace';
  openTenantWebPage(path, AppNav.Get().Domain, getState().auth.sessionId);
};
