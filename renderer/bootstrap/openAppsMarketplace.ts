import { log } from '../foundation/log/log';
import { platform } from '../foundation/platform/platform';
import { AppNav } from '../foundation/session/AppNav';
import type { AppThunk } from '../foundation/store/store';
import { webviewToken } from '../server/authService';
import { selectBootstrapBusiness } from './bootstrapSelectors';

/** Where an administrator turns the company's apps on. */
export const openAppsMarketplace = (): AppThunk<Promise<void>> => async (_dispatch, getState) => {
  const path = selectBootstrapBusiness(getState())?.appsMarketplacePath ?? '/admin/app_marketplace';
  const { Domain } = AppNav.Get();
  if (!Domain || !path.startsWith('/') || path.startsWith('//')) return;
  try {
    const address = await webviewToken(getState().auth.sessionId, `https://${Domain}${path}`);
    await platform.shell.openExternal(address);
  } catch (failure) {
    log.error('[desktopBootstrap] open marketplace', (failure as Error)?.message);
  }
};
