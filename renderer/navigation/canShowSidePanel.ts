import type { RootState } from '../foundation/store/store';
import { selectAskAiDockOnTop } from './askAiDockSelectors';
import { isAppOverChats } from './isAppOverChats';

/** True when a chat's side panel can be shown, because the chat is open and nothing covers it. */
export function canShowSidePanel(state: RootState, chatId: string): boolean {
  const { navigation, chatViews, channels } = state;
  const isChatShown = navigation.selectedChatId === chatId && !chatViews?.open && !channels.browse.open;
  const isCovered = navigation.showTeamInfoPanel || isAppOverChats(state) || selectAskAiDockOnTop(state);
  return isChatShown && !isCovered;
}
