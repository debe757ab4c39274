import { isSidePanelVisible, selectAskAiDockShown } from '../askAi/dock/dockSelectors';
import type { RootState } from '../foundation/store/store';

/**
 * True when the panel with the team's members and files is visible. It belongs to the conversation, so it is hidden
 * while another view replaces the conversation.
 */
export const isTeamInfoVisible = ({ navigation, chatViews, channels }: RootState): boolean =>
  navigation.showTeamInfoPanel && !chatViews.open && !channels.browse.open;

/** True in a narrow window when a side panel is open, because it then covers the conversation. */
export const isConversationCovered = (state: RootState): boolean =>
  state.navigation.isNarrow && (isTeamInfoVisible(state) || isSidePanelVisible(state) || selectAskAiDockShown(state));
