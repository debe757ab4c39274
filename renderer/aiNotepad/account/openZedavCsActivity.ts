import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { openTenantLink } from '../../links/openTenantLink';

/**
 * Opens a page of the customer system. The user is signed in automatically if the page is on the company's own server.
 */
export const openZedavCsActivity =
  (url: string): AppThunk<Promise<void>> =>
  (_dispatch, getState) =>
    openTenantLink(url, getState().auth.sessionId).catch((failure) =>
      log.error('[aiNotepad/openZedavCsActivity]', failure),
    );
