import { urlScheme } from '../identity/appIdentity';
import { webHost } from '../identity/discovery';
import { AppNav } from '../session/AppNav';

const tenantPage = (path: string) => `${urlScheme}://${AppNav.Get().Domain}${path}`;

export const notificationSettingsUrl = () => tenantPage('/user/settings/notification_setting');
export const chatDashboardUrl = () => tenantPage('/apps/chat/dashboard');
export const adminHomeUrl = () => tenantPage('/ce/vurle/admin/home');
export const legalHoldsUrl = () => tenantPage('/admin/legal_holds');
export const userOverviewUrl = (userId: string | number) => tenantPage(`/users/${userId}/overview`);

/**
 * Returns the page on which the user can open a support case. Without a tenant, this page is on the product's own
 * website.
 */
export function createCaseUrl(isSignedIn = true): string {
  const query = '?desktop_client_show_create_case=true';
  if (!AppNav.Get().Domain.trim()) return `https://${webHost()}/case${query}`;
  return tenantPage(`${isSignedIn ? '/dashboard' : '/case'}${query}`);
}
