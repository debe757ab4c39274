import type { RootState } from '../foundation/store/store';

/** Whether Ask AI helps in chats: without it there is neither the dock nor anything that opens it. */
export const selectAskAiDockAvailable = ({ askAi }: RootState): boolean =>
  askAi.available && askAi.retrievalEnabled && askAi.chatAgentEnabled;

/** While it holds, the other side panels stay hidden. */
export function selectAskAiDockOnTop(state: RootState): boolean {
  const { showAskAiDock, askAiDockOnTop } = state.navigation;
  return showAskAiDock && askAiDockOnTop && selectAskAiDockAvailable(state);
}
