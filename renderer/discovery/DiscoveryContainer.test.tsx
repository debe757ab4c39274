// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { KV } from '../foundation/KV';
import { store } from '../foundation/store/store';
import { pageForTest } from '../foundation/testing/pageForTest';
import { DiscoveryContainer } from './DiscoveryContainer';
import { discoveryActions } from './discoverySlice';

it('asks for the text with which somebody comes back to the search', async () => {
  KV.api = { ipc: { send() {}, invoke: async () => null, on: () => () => {} } } as never;
  const companies = [{ id: 5, name: 'Acme', subdomain: 'acme' }];
  vi.stubGlobal('fetch', async () => new Response(JSON.stringify({ businesses: companies })));
  // They left for another step before it was asked for.
  store.dispatch(discoveryActions.setSearchQuery('acme'));
  store.dispatch(discoveryActions.setStep({ step: 'search' }));
  await pageForTest()(<DiscoveryContainer />);
  await vi.waitFor(() => expect(document.body.textContent).toContain('Acme'));
});
