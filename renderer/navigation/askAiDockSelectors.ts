import type { RootState } from '../foundation/store/store';

/** True when Ask AI can be used in chats. Otherwise, the dock and all buttons for it are hidden. */
export const selectAskAiDockAvailable = ({ askAi }: RootState): boolean =>
  askAi.available && askAi.retrievalEnabled && askAi.chatAgentEnabled;

/** True when the Ask AI dock hides the other side panels. */
export function selectAskAiDockOnTop(state: RootState): boolean {
  const { showAskAiDock, askAiDockOnTop } = state.navigation;
  return showAskAiDock && askAiDockOnTop && selectAskAiDockAvailable(state);
}
