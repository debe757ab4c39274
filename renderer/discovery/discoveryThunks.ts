import { saveTenantHosts } from '../foundation/identity/tenantHosts';
import { log } from '../foundation/log/log';
import { AppNav } from '../foundation/session/AppNav';
import type { AppThunk } from '../foundation/store/store';
import { type CompanyMatch, toEmailMatch, toSearchMatch, toTenant } from './companyMatches';
import { lookupErrorOf } from './discoveryRequests';
import { selectIsCompanyUnreachable } from './discoverySelectors';
import { discoveryService } from './discoveryService';
import { discoveryActions as actions, type DiscoveryStep, SHORTEST_SEARCH } from './discoverySlice';
import { primaryAddress } from './primaryAddress';

const fail = (): AppThunk<false> => (dispatch) => {
  dispatch(actions.resolveFailed({ error: 'unreachable' }));
  return false;
};

/** Selects the company to sign in to. Returns false when its server can't be reached or belongs to another company. */
export const pinCompany =
  (company: CompanyMatch, from?: DiscoveryStep): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    if (!company.host) return dispatch(fail());
    dispatch(actions.resolveRequested());
    const result = await discoveryService.loginConfig(company.host);
    if (!result.ok) {
      dispatch(actions.resolveFailed({ error: lookupErrorOf(result.reason) }));
      return false;
    }
    const first = toTenant(company.host, result.data);
    if (!first) return dispatch(fail());
    if (!company.hostVerified && first.businessId !== company.id) {
      const found = `constructed host ${company.host} resolved to business ${first.businessId}, expected ${company.id}`;
      log.debug('[discovery/pinCompany]', found);
      return dispatch(fail());
    }
    const { host, loginConfig } = await primaryAddress(company.host, result.data);
    AppNav.Set('domain', host);
    saveTenantHosts(host, loginConfig.business);
    if (from) dispatch(actions.setStep({ step: 'signin', from }));
    dispatch(actions.tenantResolved({ tenant: toTenant(host, loginConfig) ?? first }));
    return true;
  };

export const lookupByEmail =
  (typed: string): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const email = typed.trim();
    if (!email) return;
    dispatch(actions.setEmail(email));
    dispatch(actions.lookupRequested());
    const result = await discoveryService.byEmail(email);
    if (!result.ok) {
      dispatch(actions.lookupFailed({ error: lookupErrorOf(result.reason) }));
      return;
    }
    const companies = result.data.map(toEmailMatch);
    dispatch(actions.companiesFound({ companies }));
    log.debug('[discovery/lookupByEmail]', `matched ${companies.length} tenant(s)`);
    const [only] = companies;
    if (only && companies.length === 1) await dispatch(pinCompany(only, 'discover'));
    else dispatch(actions.setStep({ step: only ? 'picker' : 'notfound', from: 'discover' }));
  };

export const searchCompanies =
  (text: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const query = text.trim();
    if (query.length < SHORTEST_SEARCH) return;
    dispatch(actions.searchRequested());
    const result = await discoveryService.search(query);
    if (result.ok) dispatch(actions.searchSucceeded({ query, results: result.data.map(toSearchMatch) }));
    // If the user has changed the search text meanwhile, the error of this search no longer matters.
    else if (getState().discovery.searchQuery.trim() === query) {
      dispatch(actions.searchFailed({ error: lookupErrorOf(result.reason) }));
    }
  };

/**
 * Searches again when the user returns to the search step. They may have left it before the request for the typed text
 * was sent.
 */
export const resumeSearch = (): AppThunk => (dispatch, getState) =>
  void dispatch(searchCompanies(getState().discovery.searchQuery));

/** Loads the company at the given address, for example that of the last sign-in. */
export const resolveCompanyDomain =
  (text: string): AppThunk<Promise<boolean>> =>
  async (dispatch) => {
    const domain = text.trim().toLowerCase();
    if (!domain) return false;
    dispatch(actions.resolveRequested());
    const result = await discoveryService.loginConfig(domain);
    if (!result.ok) {
      if (result.reason === 'not_found') dispatch(actions.clearTenant());
      else dispatch(actions.resolveFailed({ error: lookupErrorOf(result.reason) }));
      return false;
    }
    const { host, loginConfig } = await primaryAddress(domain, result.data);
    const tenant = toTenant(host, loginConfig);
    if (!tenant) return dispatch(fail());
    if (host !== domain) AppNav.Set('domain', host);
    saveTenantHosts(host, loginConfig.business);
    dispatch(actions.tenantResolved({ tenant }));
    return true;
  };

/**
 * Loads the company of the last sign-in if its server is reachable again. Does nothing if the user has already started
 * to search for another company.
 */
export const resumeOnceReachable =
  (domain: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { ok } = await discoveryService.loginConfig(domain);
    if (ok && selectIsCompanyUnreachable(getState())) await dispatch(resolveCompanyDomain(domain));
  };
