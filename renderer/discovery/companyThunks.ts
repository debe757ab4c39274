/*
 * Handles a company address that the user types or that is stored from before, and forgets the
 * chosen company again. Checking an address only reports on it, whereas picking it goes through
 * pinCompany, which stores it and opens the sign-in.
 */
import { clearTenantHosts } from '../foundation/identity/tenantHosts';
import { AppNav } from '../foundation/session/AppNav';
import type { AppThunk } from '../foundation/store/store';
import { discoveryService } from './discoveryService';
import { discoveryActions as actions } from './discoverySlice';
import { pinCompany } from './discoveryThunks';

/**
 * Typed, stored and requested addresses all pass through here, so that they can be compared with
 * `!==`.
 */
const asHost = (text: string) => text.trim().toLowerCase();

/** Checks whether a company uses the typed web address. */
export const checkCompanyDomain =
  (text: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const host = asHost(text);
    if (!host) return false;
    dispatch(actions.domainCheckRequested());
    const result = await discoveryService.loginConfig(host);
    // The user has changed the address during the request, so the response is outdated.
    if (asHost(getState().discovery.domainInput) !== host) return false;
    if (result.ok) dispatch(actions.domainChecked({ status: 'ok', name: result.data.business?.name ?? '' }));
    else dispatch(actions.domainChecked({ status: result.reason === 'not_found' ? 'not_found' : 'unreachable' }));
    return result.ok;
  };

/**
 * The empty id can't match a business, so `hostVerified` must be true to skip the id comparison in
 * pinCompany.
 */
export const pickCompanyByDomain = (text: string): AppThunk<Promise<boolean>> =>
  pinCompany(
    { id: '', name: '', subdomain: '', host: asHost(text), logoUrl: null, meta: null, hostVerified: true },
    'domain',
  );

export const storedDomain = (): string => asHost(AppNav.Get().Domain);
export const storedUserName = (): string => AppNav.Get().Username.trim();

/**
 * Clears the stored address as well as the store, then clearTenant returns to the step the user
 * came from.
 */
export const forgetCompany = (): AppThunk => (dispatch) => {
  AppNav.Delete('domain');
  clearTenantHosts();
  dispatch(actions.clearTenant());
};
