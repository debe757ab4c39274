import { currentDomain } from '../../foundation/addresses';
import { urlScheme } from '../../foundation/identity/appIdentity';
import type { AppThunk } from '../../foundation/store/store';
import { chatV1 } from '../../server/endpoints/chatV1';

let isInstalled = false;

/** Tells the server that the person is gone when the page closes: past the request layer, which ends with the page. */
export const installUnloadPresenceOffline = (): AppThunk => (_dispatch, getState) => {
  if (isInstalled || typeof window === 'undefined') return;
  isInstalled = true;
  window.addEventListener('beforeunload', () => {
    const { sessionId } = getState().auth;
    if (!sessionId) return;
    const headers = {
      'Content-Type': 'application/json',
      Accept: 'application/json',
      Authorization: `Bearer ${sessionId}`,
    };
    try {
      const address = `${urlScheme}://${currentDomain()}${chatV1.presenceOffline}`;
      fetch(address, { method: 'POST', body: '{}', keepalive: true, headers }).catch(() => {});
    } catch {
      // The page is ending: nobody is left to hear of a failure.
    }
  });
};
