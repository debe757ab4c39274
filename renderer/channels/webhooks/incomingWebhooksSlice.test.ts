// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { incomingWebhooksReducer, webhookAdded, webhookRevoked } from './incomingWebhooksSlice';

// Adding the same id twice must replace the row and the address, not list the webhook twice.
it('when a new webhook is revoked, the dialog no longer shows its address', () => {
  const webhook = { id: 1, name: 'Build', urlHint: null, createdByName: null, createdAt: null, lastUsedAt: null };
  let state = incomingWebhooksReducer(undefined, webhookAdded({ webhook, url: 'https://secret' }));
  state = incomingWebhooksReducer(state, webhookAdded({ webhook, url: 'https://other' }));
  expect(state.webhooks).toEqual([webhook]);
  // The revoked id matches the one in created, so the address has to go together with the row.
  expect(incomingWebhooksReducer(state, webhookRevoked(1))).toMatchObject({ webhooks: [], created: null });
});
