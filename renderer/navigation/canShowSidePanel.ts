import type { RootState } from '../foundation/store/store';
import { selectAskAiDockOnTop } from './askAiDockSelectors';
import { isAppOverChats } from './isAppOverChats';

/** Whether a panel that belongs to a chat has its place beside the conversation, or something else covers it. */
export function canShowSidePanel(state: RootState, chatId: string): boolean {
  const { navigation, chatViews, channels } = state;
  const isChatShown = navigation.selectedChatId === chatId && !chatViews?.open && !channels.browse.open;
  const isCovered = navigation.showTeamInfoPanel || isAppOverChats(state) || selectAskAiDockOnTop(state);
  return isChatShown && !isCovered;
}
