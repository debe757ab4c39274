import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';
import { openInBrowser } from '../foundation/utils/openInBrowser';
import { webviewToken } from '../server/authService';
import { sessionTokenOf } from './recorderChecks';

/** Opens a page of the tenant in the browser, where the person is signed in by a link that works once. */
export const openSignedIn =
  (tag: string, address: string): AppThunk<Promise<void>> =>
  async (_dispatch, getState) => {
    log.info(tag, address);
    try {
      await openInBrowser(await webviewToken(sessionTokenOf(getState), address));
    } catch (failure) {
      log.error(tag, failure);
    }
  };
