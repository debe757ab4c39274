import { withRequestToken } from '../addresses';
import { isDesktopBuild, urlScheme } from '../identity/appIdentity';
import { webHost } from '../identity/discovery';
import { AppNav } from '../session/AppNav';
import { openInBrowser } from './openInBrowser';

/** Opens a page of the tenant's web site as the signed-in person; the browser build answers its new tab. */
export function openTenantLink(address: string, token: string): Window | null {
  const target = withRequestToken(address, true, token);
  if (!isDesktopBuild) return window.open(target, '_blank');
  void openInBrowser(target);
  return null;
}

const tenantPage = (path: string) => `${urlScheme}://${AppNav.Get().Domain}${path}`;

export const notificationSettingsUrl = () => tenantPage('/user/settings/notification_setting');
export const chatDashboardUrl = () => tenantPage('/apps/chat/dashboard');
export const adminHomeUrl = () => tenantPage('/ce/vurle/admin/home');
export const legalHoldsUrl = () => tenantPage('/admin/legal_holds');
export const userOverviewUrl = (userId: string | number) => tenantPage(`/users/${userId}/overview`);

/** Where a support case is opened; without a tenant that is the common web site. */
export function createCaseUrl(isSignedIn = true): string {
  const query = '?desktop_client_show_create_case=true';
  if (!AppNav.Get().Domain.trim()) return `https://${webHost()}/case${query}`;
  return tenantPage(`${isSignedIn ? '/dashboard' : '/case'}${query}`);
}
