import { selectAccountKey, selectSessionId } from '../../auth/authSelectors';
import { log } from '../../foundation/log/log';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { describeFailure } from '../../server/chatAdapters/failures';
import { savedAnswerLoads } from '../savedAnswerLoads';
import { listSavedAnswers, type SavedAnswerRow, saveAnswer, unsaveAnswer } from '../service/savedAnswers';
import { askAiActions } from '../state/askAiSlice';

/** Returns the key that marks an answer in `busy` while it is being saved or removed. */
export const savedAnswerKey = (conversationId: string, turnId: string, row?: SavedAnswerRow | null) =>
  row ? `saved:${row.id}` : `${conversationId}:${turnId}`;

const whileSameAccount = (getState: () => RootState) => {
  const account = selectAccountKey(getState());
  return () => selectAccountKey(getState()) === account;
};

/**
 * Called before a request. Returns a function that returns false once the response is outdated, for example because the
 * user has saved another answer meanwhile.
 */
function beginLoad(getState: () => RootState, kind: 'list' | 'marks'): () => boolean {
  savedAnswerLoads[kind] += 1;
  const { [kind]: load, changes } = savedAnswerLoads;
  const isSameAccount = whileSameAccount(getState);
  return () => savedAnswerLoads[kind] === load && savedAnswerLoads.changes === changes && isSameAccount();
}

export const loadSavedAnswersAsync =
  (more = false): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { enabled, nextBefore, status } = getState().askAi.savedAnswers;
    if (!enabled || (more && (nextBefore === null || status === 'loading'))) return;
    const isWanted = beginLoad(getState, 'list');
    dispatch(askAiActions.askAiSavedLoading());
    try {
      const page = await listSavedAnswers(selectSessionId(getState()), { before: more ? nextBefore : null });
      if (!isWanted()) return;
      dispatch(askAiActions.askAiSavedLoaded({ rows: page.saved_answers, nextBefore: page.next_before, more }));
    } catch (failure) {
      if (!isWanted()) return;
      log.warn('[askAi/saved-load]', describeFailure(failure));
      dispatch(askAiActions.askAiSavedFailed('ask_ai_saved_load_failed'));
    }
  };

/** Loads which answers of a conversation are saved. */
export const loadSavedAnswerMarksAsync =
  (conversationId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (!getState().askAi.savedAnswers.enabled) return;
    const isWanted = beginLoad(getState, 'marks');
    const rows: SavedAnswerRow[] = [];
    try {
      let before: number | null = null;
      do {
        const page = await listSavedAnswers(selectSessionId(getState()), { conversationId, before });
        if (!isWanted()) return;
        rows.push(...page.saved_answers);
        // If the server repeated the same page, this loop would never end. Therefore, it is stopped with an error.
        if (before !== null && page.next_before !== null && page.next_before >= before)
          throw new Error('Invalid saved answer cursor');
        before = page.next_before;
      } while (before !== null);
      dispatch(askAiActions.askAiSavedMarksLoaded({ conversationId, rows }));
    } catch (failure) {
      if (isWanted()) log.warn('[askAi/saved-marks]', describeFailure(failure));
    }
  };

/** Saves an answer. If `row` is given, removes this saved answer instead. */
export const changeSavedAnswerAsync =
  (conversationId: string, turnId: string, row?: SavedAnswerRow | null): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const key = savedAnswerKey(conversationId, turnId, row);
    const { canSave, busy } = getState().askAi.savedAnswers;
    if (!canSave || busy.includes(key)) return;
    const isSameAccount = whileSameAccount(getState);
    const token = selectSessionId(getState());
    savedAnswerLoads.changes += 1;
    dispatch(askAiActions.askAiSavedBusy({ key, busy: true }));
    let isChanged = false;
    try {
      if (row) await unsaveAnswer(token, row.id);
      const changed = row ?? (await saveAnswer(token, conversationId, turnId));
      if (!isSameAccount()) return;
      dispatch(askAiActions.askAiSavedChanged({ row: changed, saved: !row }));
      isChanged = true;
    } catch (failure) {
      if (!isSameAccount()) return;
      log.warn('[askAi/saved-change]', describeFailure(failure));
      dispatch(askAiActions.askAiSavedFailed('ask_ai_saved_change_failed'));
    } finally {
      if (isSameAccount()) {
        savedAnswerLoads.changes += 1;
        dispatch(askAiActions.askAiSavedBusy({ key, busy: false }));
        const { view, conversationId: openId, savedAnswers } = getState().askAi;
        // Loading the list again would drop its older pages. The next click could then remove another answer.
        const isLoaded = savedAnswers.status === 'loaded' && savedAnswers.rows.length > 0;
        if (isChanged && view.kind === 'saved' && !isLoaded) void dispatch(loadSavedAnswersAsync());
        if (view.kind === 'chat' && openId === conversationId) void dispatch(loadSavedAnswerMarksAsync(conversationId));
      }
    }
  };
