/*
 * Keeps the state of the search for a company before the sign-in: the current step, what the user
 * has typed, and what the server has answered. The email lookup, company search, address check and
 * loading of the company each have their own status, which thunks set to pending before a request
 * and settle afterwards. All but the address check share `error`, so starting one of them clears
 * the error of another. Reducers drop outdated search results, but for outdated errors and address
 * checks the thunks must compare the text before they dispatch.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { CompanyMatch, Tenant } from './companyMatches';

export type DiscoveryStep = 'discover' | 'search' | 'domain' | 'picker' | 'notfound' | 'signin' | 'ssowait';
type LookupStatus = 'idle' | 'pending' | 'done' | 'failed';
export type DomainCheck = 'idle' | 'checking' | 'ok' | 'not_found' | 'unreachable';
export type DiscoveryError = 'rate_limited' | 'unreachable';

/**
 * Counted after trimming. The reducer, searchCompanies and selectSearchTooShort share this limit.
 */
export const SHORTEST_SEARCH = 3;

interface DiscoveryState {
  step: DiscoveryStep;
  /** The step to return to when the user clicks "Not your company?", or goes back from the `domain` step. */
  cameFrom: DiscoveryStep | null;
  /**
   * Also tells whether the user has begun a lookup: selectIsCompanyUnreachable requires it to be
   * empty.
   */
  email: string;
  lookupStatus: LookupStatus;
  matches: CompanyMatch[];
  searchQuery: string;
  searchStatus: LookupStatus;
  searchResults: CompanyMatch[];
  domainInput: string;
  domainCheck: DomainCheck;
  /**
   * Empty while a check is running, and also when the company found has no name.
   */
  domainCheckName: string;
  tenant: Tenant | null;
  /**
   * Concerns loading the chosen company, as opposed to `lookupStatus` for finding candidates.
   */
  resolveStatus: LookupStatus;
  error: DiscoveryError | null;
}

/**
 * A function, so that it can serve both as the initial state and as the `reset` reducer, which
 * replaces the whole state by a new object.
 */
const initialState = (): DiscoveryState => ({
  step: 'discover',
  cameFrom: null,
  email: '',
  lookupStatus: 'idle',
  matches: [],
  searchQuery: '',
  searchStatus: 'idle',
  searchResults: [],
  domainInput: '',
  domainCheck: 'idle',
  domainCheckName: '',
  tenant: null,
  resolveStatus: 'idle',
  error: null,
});

const slice = createSlice({
  name: 'discovery',
  initialState,
  reducers: {
    setStep(state, { payload }: PayloadAction<{ step: DiscoveryStep; from?: DiscoveryStep }>) {
      state.step = payload.step;
      // Without `from`, the earlier value stays, so moving between steps doesn't lose the way
      // back.
      if (payload.from) state.cameFrom = payload.from;
      state.error = null;
    },
    setEmail(state, { payload }: PayloadAction<string>) {
      state.email = payload;
    },
    lookupRequested(state) {
      state.lookupStatus = 'pending';
      state.error = null;
    },
    // Doesn't change the step. lookupByEmail decides afterwards between the sign-in, `picker` and
    // `notfound`, depending on the number of companies.
    companiesFound(state, { payload }: PayloadAction<{ companies: CompanyMatch[] }>) {
      state.lookupStatus = 'done';
      state.matches = payload.companies;
    },
    lookupFailed(state, { payload }: PayloadAction<{ error: DiscoveryError }>) {
      state.lookupStatus = 'failed';
      state.error = payload.error;
    },
    setSearchQuery(state, { payload }: PayloadAction<string>) {
      state.searchQuery = payload;
      // A text that is long enough keeps the earlier results until new ones arrive. A shorter one
      // starts no search, so the results and the status have to be cleared here.
      if (payload.trim().length >= SHORTEST_SEARCH) return;
      state.searchResults = [];
      state.searchStatus = 'idle';
    },
    searchRequested(state) {
      state.searchStatus = 'pending';
      state.error = null;
    },
    // Carries its query so that the reducer can compare it with the current text. Both are
    // trimmed, so a space added at the end doesn't discard the results.
    searchSucceeded(state, { payload }: PayloadAction<{ query: string; results: CompanyMatch[] }>) {
      // The user has changed the text since this search began, so its results are outdated.
      if (payload.query.trim() !== state.searchQuery.trim()) return;
      state.searchStatus = 'done';
      state.searchResults = payload.results;
    },
    searchFailed(state, { payload }: PayloadAction<{ error: DiscoveryError }>) {
      state.searchStatus = 'failed';
      state.error = payload.error;
    },
    // A check applies to the exact text it was made for, so any edit discards its result.
    setDomainInput(state, { payload }: PayloadAction<string>) {
      Object.assign(state, { domainInput: payload, domainCheck: 'idle', domainCheckName: '' });
    },
    domainCheckRequested(state) {
      Object.assign(state, { domainCheck: 'checking', domainCheckName: '' });
    },
    domainChecked(state, { payload }: PayloadAction<{ status: DomainCheck; name?: string }>) {
      Object.assign(state, { domainCheck: payload.status, domainCheckName: payload.name ?? '' });
    },
    resolveRequested(state) {
      state.resolveStatus = 'pending';
      state.error = null;
    },
    // Opens the sign-in but leaves `cameFrom` alone, which is why pinCompany dispatches setStep
    // with `from` first.
    tenantResolved(state, { payload }: PayloadAction<{ tenant: Tenant }>) {
      Object.assign(state, { resolveStatus: 'done', tenant: payload.tenant, step: 'signin' });
    },
    // Keeps the step and an earlier tenant, so the user stays where the attempt began.
    resolveFailed(state, { payload }: PayloadAction<{ error: DiscoveryError }>) {
      state.resolveStatus = 'failed';
      state.error = payload.error;
    },
    clearTenant(state) {
      // After picking by address this is `domain`. After loading the stored company `cameFrom` can
      // be null, and then it is `discover`.
      const step = state.cameFrom ?? 'discover';
      Object.assign(state, { tenant: null, resolveStatus: 'idle', step, cameFrom: null, error: null });
    },
    reset: initialState,
  },
});

export const discoveryReducer = slice.reducer;
export const discoveryActions = slice.actions;
