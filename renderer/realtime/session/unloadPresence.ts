import { currentDomain } from '../../foundation/addresses';
import { urlScheme } from '../../foundation/identity/appIdentity';
import type { AppThunk } from '../../foundation/store/store';
import { chatV1 } from '../../server/endpoints/chatV1';

let isInstalled = false;

/**
 * Tells the server that the user is offline when the page closes. Uses `fetch` with `keepalive`, because other requests
 * are cancelled when the page closes.
 */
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
      // The page is closing, so nothing can be done about an error.
    }
  });
};
