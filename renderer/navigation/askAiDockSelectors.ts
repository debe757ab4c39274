import type { RootState } from '../foundation/store/store';

function selectAskAiDockAvailable({ askAi }: RootState): boolean {
  const { available, retrievalEnabled, chatAgentEnabled } = askAi ?? {};
  return available === true && retrievalEnabled === true && chatAgentEnabled === true;
}

/** While it holds, the other side panels stay hidden. */
export function selectAskAiDockOnTop(state: RootState): boolean {
  const { showAskAiDock, askAiDockOnTop } = state.navigation;
  return showAskAiDock && askAiDockOnTop && selectAskAiDockAvailable(state);
}
