// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { KV } from '../foundation/KV';
import { AppNav } from '../foundation/session/AppNav';
import { store } from '../foundation/store/store';
import { pageForTest } from '../foundation/testing/pageForTest';
import { forgetCompany } from './companyThunks';
import { DiscoveryContainer } from './DiscoveryContainer';
import { discoveryActions } from './discoverySlice';

beforeEach(() => {
  // jsdom has no `scrollIntoView`, so a component calling it would throw.
  Element.prototype.scrollIntoView = () => {};
  KV.api = { ipc: { send() {}, invoke: async () => null, on: () => () => {} } } as never;
  // All tests here share one store, so the company found by one test must be removed before the
  // next.
  store.dispatch(discoveryActions.reset());
});

it('searches for the typed company name again when the user returns to the search', async () => {
  const companies = [{ id: 5, name: 'Acme', subdomain: 'acme' }];
  vi.stubGlobal('fetch', async () => new Response(JSON.stringify({ businesses: companies })));
  // Simulates a user who typed a name and left the search before the request was sent.
  store.dispatch(discoveryActions.setSearchQuery('acme'));
  // The query is in the store before the page is shown and nobody types, so the result can only
  // come from the search that starts when the step appears.
  store.dispatch(discoveryActions.setStep({ step: 'search' }));
  await pageForTest()(<DiscoveryContainer />);
  await vi.waitFor(() => expect(document.body.textContent).toContain('Acme'));
});

it('loads the company of the last sign-in as soon as the network is available', async () => {
  // Only intervals are faked. The test can then trigger the repeated attempt itself, while
  // promises and other timers run normally.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  AppNav.Set('domain', 'acme.example');
  let isUp = false;
  vi.stubGlobal('fetch', async () => {
    // `fetch` rejects with a `TypeError` when the network fails, and the page must report this as
    // "unreachable".
    if (!isUp) throw new TypeError('Failed to fetch');
    return new Response(JSON.stringify({ business: { id: 5, name: 'Acme', hosts: ['acme.example'] } }));
  });
  await pageForTest()(<DiscoveryContainer />);
  await vi.waitFor(() => expect(store.getState().discovery.error).toBe('unreachable'));
  isUp = true;
  // Exactly the interval at which the page tries again.
  vi.advanceTimersByTime(5000);
  await vi.waitFor(() => expect(store.getState().discovery.tenant?.name).toBe('Acme'));
  vi.useRealTimers();
});

it('does not return to the company of the last sign-in after the user has left it', async () => {
  AppNav.Set('domain', 'acme.example');
  const request = vi.fn(
    async (_address: string) => new Response(JSON.stringify({ business: { id: 5, name: 'Acme' } })),
  );
  vi.stubGlobal('fetch', request);
  await pageForTest()(<DiscoveryContainer />);
  await vi.waitFor(() => expect(store.getState().discovery.tenant?.name).toBe('Acme'));
  // Drops the requests made while the company was loading, so that only later ones count.
  request.mockClear();
  await act(async () => {
    store.dispatch(forgetCompany());
    // Restores the error that normally makes the page try again. The stored domain is already gone
    // at this point, so no request may follow.
    store.dispatch(discoveryActions.lookupFailed({ error: 'unreachable' }));
  });
  expect(request).not.toHaveBeenCalled();
});
