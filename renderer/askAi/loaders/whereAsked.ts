import type { AppThunk, RootState } from '../../foundation/store/store';
import { selectAskAiDraft } from '../state/askAiSelectors';
import { askAiActions } from '../state/askAiSlice';

type Arrival = ReturnType<typeof askAiActions.askAiNewChatStarted | typeof askAiActions.askAiThreadResumed>;

/** For a conversation that the server has to find or make first. Called when the person asks for it, it gives what shows it. */
export function whereAsked(state: RootState): (arrival: Arrival) => AppThunk {
  const asked = { view: state.askAi.view, draft: selectAskAiDraft(state) };
  return (arrival) => (dispatch, getState) => {
    const { view } = getState().askAi;
    const draft = selectAskAiDraft(getState());
    // Whoever has begun to write since then meant the conversation that they were waiting for.
    const typed = draft.startsWith(asked.draft) ? draft.slice(asked.draft.length) : '';
    if (typed) dispatch(askAiActions.askAiDraftChanged({ draft: asked.draft }));
    dispatch(arrival);
    if (typed) dispatch(askAiActions.askAiDraftChanged({ draft: selectAskAiDraft(getState()) + typed }));
    // And whoever has gone on to another view stays there.
    if (view.kind !== asked.view.kind) dispatch(askAiActions.askAiViewSet(view));
  };
}
