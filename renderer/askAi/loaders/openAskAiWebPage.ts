/*
 * Opens one of the assistant's web pages through `openSignedIn`, at an address made of the app's
 * URL scheme, the current domain and the path that the store holds for this page. Without a path
 * or a domain, it shows an error toast instead.
 */
import { currentDomain } from '../../foundation/addresses';
import { urlScheme } from '../../foundation/identity/appIdentity';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { openSignedIn } from '../../recorder/openSignedIn';
import type { AskAiLinks } from '../records/askAiRecords';

export const openAskAiWebPage =
  (page: keyof AskAiLinks): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const path = getState().askAi.links[page];
    const domain = currentDomain();
    if (path && domain) await dispatch(openSignedIn('[askAi/openPage]', `${urlScheme}://${domain}${path}`));
    else showToast('ask_ai_page_unavailable', 'error');
  };
