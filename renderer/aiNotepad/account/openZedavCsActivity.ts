import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { openInBrowser } from '../../foundation/utils/openInBrowser';
import { webviewToken } from '../../server/authService';

/** Opens a page of the customer system, signed in where the company's own server has it. */
export const openZedavCsActivity =
  (url: string): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      const address = await webviewToken(getState().auth.sessionId, url);
      if (stillSignedIn()) await openInBrowser(address);
    } catch (failure) {
      log.error('[aiNotepad/openZedavCsActivity]', failure);
    }
  };
