// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { AppNav } from '../foundation/session/AppNav';
import { store } from '../foundation/store/store';
import type { SsoProviderPayload } from '../server/apiSchemas/signIn';
import { checkCompanyDomain, forgetCompany, pickCompanyByDomain } from './companyThunks';
import { selectAppProviders, selectWebOnlyProvidersLabel } from './discoverySelectors';
import { discoveryActions } from './discoverySlice';
import { lookupByEmail, resolveCompanyDomain, searchCompanies } from './discoveryThunks';

type FakeResponse = [status: number, body?: unknown];
/**
 * Keyed by host for login_config requests and by the last path segment for the others, such as
 * `by_email` and `lookup`.
 */
const responses: Record<string, FakeResponse | undefined> = {};
const asked: string[] = [];
/**
 * The id matters here: companies are recognised by it, not by their name.
 */
const acme = { id: 5, name: 'Acme', hosts: ['acme.discovery.example'] };
const state = () => store.getState().discovery;
/**
 * `more` overrides the defaults, so a test states just the fields it is about.
 */
const provider = (provider_type: string, more: Partial<SsoProviderPayload> = {}) => ({ id: 1, provider_type, ...more });

// The store, AppNav and the response table are shared by the tests, so each one has to start from
// a clean state.
beforeEach(() => {
  localStorage.clear();
  AppNav.Delete('domain');
  asked.length = 0;
  // The table is a constant that the fetch stub reads, so it is emptied in place.
  for (const name of Object.keys(responses)) delete responses[name];
  // Replaces the network. The real service, schemas, thunks and reducers still run, so the tests
  // cover the path from a server response to the state.
  vi.stubGlobal('fetch', async (address: string) => {
    const { host, pathname } = new URL(address);
    asked.push(`${host}${pathname}`);
    const response =
      responses[pathname.endsWith('login_config') ? host : pathname.slice(pathname.lastIndexOf('/') + 1)];
    // A request without a prepared response fails as fetch does when offline, so the service
    // reports `unreachable`.
    if (!response) throw new TypeError('Failed to fetch');
    return new Response(JSON.stringify(response[1] ?? {}), { status: response[0] });
  });
  // Puts back the slice's initial state, including `cameFrom`, which clearTenant would otherwise
  // use to choose the step.
  store.dispatch(discoveryActions.reset());
});

/**
 * Called without arguments, it gives a successful response with an empty list.
 */
const businesses = (...list: object[]): FakeResponse => [200, { businesses: list }];

it('opens the sign-in directly when only one company uses an email address', async () => {
  // The URL has capitals and a path on purpose: the login config must be requested from
  // `chat.acme.example`.
  responses.by_email = businesses({
    id: 5,
    name: 'Acme',
    subdomain: 'acme',
    api_base_url: 'https://Chat.Acme.example/x',
  });
  responses['chat.acme.example'] = [200, { business: acme }];
  // The surrounding spaces must not reach the state. The thunk awaits pinCompany, so the sign-in
  // step is already set afterwards.
  await store.dispatch(lookupByEmail(' ann@acme.example '));
  expect(state()).toMatchObject({ step: 'signin', cameFrom: 'discover', email: 'ann@acme.example' });
  expect(AppNav.Get().Domain).toBe('chat.acme.example');
  // clearTenant goes back to `cameFrom`, which the email lookup has set to `discover`.
  store.dispatch(forgetCompany());
  expect(state()).toMatchObject({ step: 'discover', tenant: null });
  expect(AppNav.Get().Domain).toBe('');
});

it('accepts a company without a name, and ignores an incomplete sign-in provider', async () => {
  // With neither a name nor a subdomain, toTenant falls back to the host as the name. It copies
  // the provider list unchanged, so the entry without a `provider_type` has to be dropped before
  // that.
  responses['acme.example'] = [
    200,
    { business: { id: 5, name: null }, login_methods: { sso_providers: [{ id: 1 }, provider('saml')] } },
  ];
  await store.dispatch(pickCompanyByDomain('acme.example'));
  expect(state()).toMatchObject({ step: 'signin', tenant: { name: 'acme.example', providers: [provider('saml')] } });
});

it('if the address that was guessed from a company’s subdomain belongs to another company, shows an error instead of the sign-in', async () => {
  // Without `api_base_url` the host is guessed as `acme.discovery.example`, and the match is
  // marked as not verified.
  responses.by_email = businesses({ id: 5, name: 'Acme', subdomain: 'acme' });
  // Id 6 instead of the expected 5 makes pinCompany stop before it stores the address or changes
  // the step.
  responses['acme.discovery.example'] = [200, { business: { id: 6, name: 'Other Acme' } }];
  await store.dispatch(lookupByEmail('ann@acme.example'));
  expect(state()).toMatchObject({ step: 'discover', tenant: null, error: 'unreachable' });
});

// An empty list is a successful answer and leads to `notfound`, whereas a failed request stays on
// `discover` with an error. The undefined response stands for a failed connection.
it.each<[string, FakeResponse | undefined, object]>([
  [
    'several companies',
    businesses({ id: 1, name: 'A', subdomain: 'a' }, { id: 2, name: 'B', subdomain: 'b' }),
    { step: 'picker' },
  ],
  ['no company', businesses(), { step: 'notfound' }],
  ['a rate limit', [429], { step: 'discover', error: 'rate_limited' }],
  ['no network', undefined, { step: 'discover', error: 'unreachable' }],
])('handles the result of a search for companies by email address: %s', async (_name, response, expected) => {
  // Set after beforeEach has emptied the table, so the undefined case stays without a response.
  responses.by_email = response;
  await store.dispatch(lookupByEmail('ann@acme.example'));
  expect(state()).toMatchObject(expected);
});

it("replaces a company's old address by its main address, but only if the server there belongs to the same company", async () => {
  const hosts = ['old.discovery.example', 'new.discovery.example'];
  // Both servers first return the same business id 5 and name the new host as the main one.
  const business = { ...acme, hosts, primary_host: 'new.discovery.example' };
  responses['old.discovery.example'] = [200, { business }];
  responses['new.discovery.example'] = [200, { business }];
  await store.dispatch(resolveCompanyDomain('old.discovery.example'));
  expect(state().tenant?.host).toBe('new.discovery.example');
  // Now the main address reports id 9 while the old one still reports 5, so the old address has to
  // be kept.
  responses['new.discovery.example'] = [200, { business: { ...business, id: 9 } }];
  await store.dispatch(resolveCompanyDomain('old.discovery.example'));
  expect(state().tenant?.host).toBe('old.discovery.example');
});

it('keeps the stored company address if its server responds with 404', async () => {
  AppNav.Set('domain', 'gone.example');
  // A 404 becomes `not_found`, for which resolveCompanyDomain dispatches clearTenant. That resets
  // the error but doesn't touch AppNav, unlike forgetCompany.
  responses['gone.example'] = [404];
  await expect(store.dispatch(resolveCompanyDomain('gone.example'))).resolves.toBe(false);
  expect(state()).toMatchObject({ step: 'discover', error: null });
  expect(AppNav.Get().Domain).toBe('gone.example');
});

it('ignores search results if the user has changed the search text in the meantime', async () => {
  responses.lookup = businesses({ id: 1, name: 'Acme', subdomain: 'acme', industry: ' Tools ' });
  store.dispatch(discoveryActions.setSearchQuery('acm'));
  // Not awaited, so that the text can change while the request is still running.
  const search = store.dispatch(searchCompanies('acm'));
  store.dispatch(discoveryActions.setSearchQuery('acme'));
  await search;
  // The results for `acm` are dropped because the text is now `acme`. The status stays `pending`,
  // since neither the dropped response nor a text of at least three characters resets it.
  expect(state()).toMatchObject({ searchStatus: 'pending', searchResults: [] });
  await store.dispatch(searchCompanies('acme'));
  expect(state().searchResults[0]).toMatchObject({ host: 'acme.discovery.example', meta: 'Tools' });
  // For a company search, the service turns a 404 into an empty list, so the search ends as `done`
  // and not as `failed`.
  responses.lookup = [404];
  await store.dispatch(searchCompanies('acme'));
  expect(state()).toMatchObject({ searchStatus: 'done', searchResults: [] });
});

it('ignores the error of a company search if the user has changed the search text in the meantime', async () => {
  store.dispatch(discoveryActions.setSearchQuery('acm'));
  // No response is prepared for `lookup`, so this search fails as if offline.
  const failing = store.dispatch(searchCompanies('acm'));
  store.dispatch(discoveryActions.setSearchQuery('acme'));
  await failing;
  // An outdated failure must leave the state as it was, because `searchFailed` itself doesn't
  // compare the texts.
  expect(state()).toMatchObject({ searchStatus: 'pending', error: null });
});

it('checks whether a typed company address exists, and ignores the result if the user has changed the address meanwhile', async () => {
  store.dispatch(discoveryActions.setDomainInput('acme.exam'));
  const early = store.dispatch(checkCompanyDomain('acme.exam'));
  store.dispatch(discoveryActions.setDomainInput('chat.acme.example'));
  await early;
  // Changing the input has reset the check to `idle`, and the late response must not overwrite
  // that.
  expect(state().domainCheck).toBe('idle');
  // The capital letter differs from the input, but both sides are lowercased before they are
  // compared, so this result counts.
  await store.dispatch(checkCompanyDomain('Chat.acme.example'));
  expect(state().domainCheck).toBe('unreachable');
  responses['chat.acme.example'] = [200, { business: acme }];
  await store.dispatch(checkCompanyDomain('Chat.acme.example'));
  expect(state()).toMatchObject({ domainCheck: 'ok', domainCheckName: 'Acme' });
  await store.dispatch(pickCompanyByDomain('Chat.acme.example'));
  // `cameFrom` is `domain`, so leaving the sign-in returns to the address field.
  expect(state()).toMatchObject({ step: 'signin', cameFrom: 'domain' });
});

it('offers the sign-in providers that the app supports, and names the providers that work only on the company’s website', () => {
  const providers = [
    provider('saml'),
    provider('entra_id', { mobile_supported: false, provider_name: ' Entra ' }),
    provider('google_oauth2', { enabled: false }),
    provider('okta'),
    provider('ldap'),
    provider('cas'),
  ];
  // The provider selectors read nothing but `providers`, so the rest of the tenant is left out.
  store.dispatch(discoveryActions.tenantResolved({ tenant: { providers } as never }));
  expect(selectAppProviders(store.getState()).map(({ provider_type }) => provider_type)).toEqual(['saml']);
  // The disabled provider appears in neither list. Four web-only ones remain, of which two are
  // named and two counted; the label `Entra` also shows that spaces are trimmed.
  expect(selectWebOnlyProvidersLabel(store.getState())).toBe('Entra, okta and 2 others');
});
