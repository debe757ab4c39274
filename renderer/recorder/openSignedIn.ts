import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';
import { openTenantLink } from '../links/openTenantLink';

/** Opens a page of the company's website in the browser, where the user is signed in automatically. */
export const openSignedIn =
  (tag: string, address: string): AppThunk<Promise<void>> =>
  (_dispatch, getState) => {
    log.info(tag, address);
    return openTenantLink(address, getState().auth.sessionId);
  };
