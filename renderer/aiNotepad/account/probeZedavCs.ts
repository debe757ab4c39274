import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { zedavCsAvailable, zedavCsProbeFailed, zedavCsRequested, zedavCsUnavailable } from '../aiNotepadSlice';
import { selectZedavCs } from '../selectors/permissionSelectors';
import { apiErrorMessage } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';

let probe: Promise<void> | null = null;
atSessionEnd(() => {
  probe = null;
});

const ask = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const stillSignedIn = whileSignedIn(getState);
  dispatch(zedavCsRequested());
  try {
    const accounts = await aiNotepadService.listLinkableAccounts(getState().auth.sessionId);
    if (stillSignedIn()) dispatch(accounts ? zedavCsAvailable({ accounts }) : zedavCsProbeFailed());
  } catch (failure) {
    if (!stillSignedIn()) return;
    // An error message from the server means that the company doesn't use customer accounts. After any other failure,
    // the app asks again later.
    if (apiErrorMessage(failure)) dispatch(zedavCsUnavailable());
    else {
      log.warn('[aiNotepad/probeZedavCs]', failure);
      dispatch(zedavCsProbeFailed());
    }
  }
};

/** Finds out whether the company uses customer accounts. Asks the server only once, unless it doesn't respond. */
export const probeZedavCs = (): AppThunk<Promise<void>> => (dispatch, getState) => {
  if (probe) return probe;
  if (selectZedavCs(getState()).status !== 'idle') return Promise.resolve();
  const own = dispatch(ask()).finally(() => {
    if (probe === own) probe = null;
  });
  probe = own;
  return own;
};
