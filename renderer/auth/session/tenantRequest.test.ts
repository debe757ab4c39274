// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { expect, it, vi } from 'vitest';
import { store } from '../../foundation/store/store';
import { login } from '../actions/signIn';

// The sign-in is started without awaiting it, so that the test can check the state in progress
// first and then end the request.
it('ends the sign-in with an error when the server never responds', async () => {
  const limit = new AbortController();
  vi.spyOn(AbortSignal, 'timeout').mockReturnValue(limit.signal);
  // This `fetch` settles only when the signal that it was given aborts. A request sent without the
  // time limit would leave the sign-in waiting.
  vi.stubGlobal(
    'fetch',
    (_address: string, { signal }: RequestInit) =>
      new Promise((_resolve, reject) => signal?.addEventListener('abort', () => reject(signal.reason))),
  );
  const signingIn = store.dispatch(login('acme.example', 'ann', 'secret'));
  expect(store.getState().auth.authInProgress).toBe(true);
  limit.abort();
  await signingIn;
  const { authInProgress, loginError } = store.getState().auth;
  expect([authInProgress, Boolean(loginError)]).toEqual([false, true]);
});
