import { selectSessionId } from '../../auth/authSelectors';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { answered } from '../../server/answered';
import { describeFailure } from '../../server/chatAdapters/failures';
import { eachOf, isPayload } from '../../server/chatAdapters/valueRules';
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
    try {
      const answer = answered(await listAskAiMemory(token, query));
      if (!isWanted()) return;
      const facts = eachOf(answer.facts, toAskAiMemoryFact);
      const total = isPayload(answer.pagination) ? answer.pagination.total_count : null;
      dispatch(
        askAiActions.askAiMemoryLoaded({
          facts,
          total: typeof total === 'number' ? total : facts.length,
          enabled: answer.memory_enabled !== false,
        }),
      );
    } catch (failure) {
      if (!isWanted()) return;
      log.warn('[askAi/panel]', 'memory load failed', describeFailure(failure));
      dispatch(askAiActions.askAiMemoryFailed());
    }
  };
