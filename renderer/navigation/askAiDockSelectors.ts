import type { RootState } from '../foundation/store/store';

/**
 * True when Ask AI can be used in chats. Otherwise, its panel beside the conversation (the dock) and all buttons for it
 * are hidden.
 */
export const selectAskAiDockAvailable = ({ askAi }: RootState): boolean =>
  askAi.available && askAi.retrievalEnabled && askAi.chatAgentEnabled;

/** True when the Ask AI panel beside the conversation (the dock) covers the other side panels. */
export function selectAskAiDockOnTop(state: RootState): boolean {
  const { showAskAiDock, askAiDockOnTop } = state.navigation;
  return showAskAiDock && askAiDockOnTop && selectAskAiDockAvailable(state);
}
