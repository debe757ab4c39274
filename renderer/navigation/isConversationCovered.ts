import { isSidePanelVisible, selectAskAiDockShown } from '../askAi/dock/dockSelectors';
import type { RootState } from '../foundation/store/store';

/** The panel belongs to the conversation and is hidden when another view replaces it. */
export const isTeamInfoVisible = ({ navigation, chatViews, channels }: RootState): boolean =>
  navigation.showTeamInfoPanel && !chatViews.open && !channels.browse.open;

/** True in a narrow window when a side panel is open, because it then covers the conversation. */
export const isConversationCovered = (state: RootState): boolean =>
  state.navigation.isNarrow && (isTeamInfoVisible(state) || isSidePanelVisible(state) || selectAskAiDockShown(state));
