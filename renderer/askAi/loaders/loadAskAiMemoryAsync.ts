/*
 * Asks the server for the remembered facts that match an optional query and puts them into the
 * store, with their total and whether memory is enabled. A counter shared by the whole module
 * numbers the loads, so a response or a failure takes effect just while its load is the latest and
 * the same user is signed in. The facts array in the store is also compared by identity, so a list
 * that changed during the request leads to a new load instead of being overwritten.
 */
import { selectSessionId } from '../../auth/authSelectors';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { describeFailure } from '../../server/chatAdapters/failures';
import { eachOf, isPayload } from '../../server/chatAdapters/valueRules';
import { requireResponse } from '../../server/requireResponse';
import { toAskAiMemoryFact } from '../records/toAskAiThread';
import { listAskAiMemory } from '../service/library';
import { askAiActions } from '../state/askAiSlice';

let lastSearch = 0;

/** Loads what the assistant remembers about the user. The results of older searches are ignored. */
export const loadAskAiMemoryAsync =
  (query?: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const token = selectSessionId(getState());
    if (!token) return;
    const stillSignedIn = whileSignedIn(getState);
    lastSearch += 1;
    const search = lastSearch;
    const isWanted = () => search === lastSearch && stillSignedIn();
    dispatch(askAiActions.askAiMemoryLoading());
    // Read after the loading action, so that whatever this action does to the list does not count
    // as a change.
    const { facts: shown } = getState().askAi.memory;
    try {
      const response = requireResponse(await listAskAiMemory(token, query));
      if (!isWanted()) return;
      // The user has deleted a fact meanwhile, and the response may still contain it.
      if (getState().askAi.memory.facts !== shown) return dispatch(loadAskAiMemoryAsync(query));
      const facts = eachOf(response.facts, toAskAiMemoryFact);
      // Without a numeric count from the server, the total is the number of facts received.
      const total = isPayload(response.pagination) ? response.pagination.total_count : null;
      dispatch(
        askAiActions.askAiMemoryLoaded({
          facts,
          total: typeof total === 'number' ? total : facts.length,
          enabled: response.memory_enabled !== false,
        }),
      );
    } catch (failure) {
      if (!isWanted()) return;
      log.warn('[askAi/panel]', 'memory load failed', describeFailure(failure));
      dispatch(askAiActions.askAiMemoryFailed());
    }
  };
