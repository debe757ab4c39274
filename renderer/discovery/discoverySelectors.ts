/*
 * Reads the discovery state for the sign-in page and derives what isn't stored there, such as
 * whether a request is running and how the company's sign-in providers are divided. The plain
 * selectors return stored values. The provider selectors build new arrays or text, so they are
 * memoized and build on each other, from the tenant's list to the label.
 */
import { createSelector } from '@reduxjs/toolkit';
import type { RootState } from '../foundation/store/store';
import type { SsoProviderPayload } from '../server/apiSchemas/signIn';
import { SHORTEST_SEARCH } from './discoverySlice';
import { isAppSsoProvider, ssoProviderLabel } from './ssoProviders';

/**
 * One shared array, because a new `[]` on each call would make the memoized selectors below
 * recompute and return a new reference each time.
 */
const NO_PROVIDERS: SsoProviderPayload[] = [];

export const selectDiscoveryStep = (state: RootState) => state.discovery.step;
export const selectCameFrom = (state: RootState) => state.discovery.cameFrom;
export const selectDiscoveryEmail = (state: RootState) => state.discovery.email;
export const selectLookupStatus = (state: RootState) => state.discovery.lookupStatus;
export const selectMatches = (state: RootState) => state.discovery.matches;
export const selectSearchQuery = (state: RootState) => state.discovery.searchQuery;
export const selectSearchStatus = (state: RootState) => state.discovery.searchStatus;
export const selectSearchResults = (state: RootState) => state.discovery.searchResults;
/**
 * Trims like setSearchQuery and searchCompanies do, so ` ac ` counts as two characters and all
 * three agree on when a search runs.
 */
export const selectSearchTooShort = (state: RootState) => state.discovery.searchQuery.trim().length < SHORTEST_SEARCH;
export const selectDomainInput = (state: RootState) => state.discovery.domainInput;
export const selectDomainCheck = (state: RootState) => state.discovery.domainCheck;
export const selectDomainCheckName = (state: RootState) => state.discovery.domainCheckName;
export const selectTenant = (state: RootState) => state.discovery.tenant;
/** True while a request disables the button that has started it. */
export const selectIsWaiting = ({ discovery: { lookupStatus, domainCheck, resolveStatus } }: RootState) =>
  lookupStatus === 'pending' || domainCheck === 'checking' || resolveStatus === 'pending';
export const selectResolveStatus = (state: RootState) => state.discovery.resolveStatus;
export const selectDiscoveryError = (state: RootState) => state.discovery.error;
/**
 * True when the company of the last sign-in couldn't be loaded, for example while offline, and the user hasn't entered
 * an email address yet.
 */
export const selectIsCompanyUnreachable = ({ discovery: { step, email, error } }: RootState) =>
  step === 'discover' && email === '' && error === 'unreachable';
const selectProviders = (state: RootState) => state.discovery.tenant?.providers ?? NO_PROVIDERS;

/**
 * Memoized because `filter` creates a new array, which would look like a change to subscribers
 * after every action.
 */
export const selectAppProviders = createSelector(selectProviders, (providers) => providers.filter(isAppSsoProvider));

/**
 * A provider that is disabled is left out here too, so it can be missing from both lists. A
 * missing `enabled` counts as enabled.
 */
export const selectWebOnlyProviders = createSelector(selectProviders, (providers) =>
  providers.filter((provider) => provider.enabled !== false && !isAppSsoProvider(provider)),
);

/**
 * Names at most three providers and otherwise counts those after the second.
 */
export const selectWebOnlyProvidersLabel = createSelector(selectWebOnlyProviders, (providers) => {
  const labels = providers.map(ssoProviderLabel);
  // No provider gives an empty string, one gives `Entra`, and two give `Entra and okta`.
  if (labels.length < 3) return labels.join(' and ');
  // With exactly three, the last is named instead of counted, which avoids `1 others`. With four,
  // the rest is `2 others`.
  const rest = labels.length === 3 ? labels[2] : `${labels.length - 2} others`;
  return `${labels.slice(0, 2).join(', ')} and ${rest}`;
});
