import type { RootState } from '../foundation/store/store';
import { selectAskAiDockOnTop } from './askAiDockSelectors';

/** Whether a panel that belongs to a chat has its place beside the conversation, or something else covers it. */
export function canShowSidePanel(state: RootState, chatId: string): boolean {
  const { navigation, chatViews, channels } = state;
  const { selectedChatId, showTeamInfoPanel, showNotepadPanel, showAskAiPanel, showClipsPanel } = navigation;
  const isCovered = showTeamInfoPanel || showNotepadPanel || showAskAiPanel || showClipsPanel;
  const isChatShown = selectedChatId === chatId && !chatViews?.open && !channels.browse.open;
  return isChatShown && !isCovered && !selectAskAiDockOnTop(state);
}
