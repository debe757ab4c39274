import { isSidePanelVisible, selectAskAiDockShown } from '../askAi/dock/dockSelectors';
import type { RootState } from '../foundation/store/store';

/** The panel belongs to the conversation, which another view may cover. */
export const isTeamInfoVisible = ({ navigation, chatViews, channels }: RootState): boolean =>
  navigation.showTeamInfoPanel && !chatViews.open && !channels.browse.open;

/** In a narrow window the panel beside the conversation lies over it: nobody sees what opens or comes in behind. */
export const isConversationCovered = (state: RootState): boolean =>
  state.navigation.isNarrow && (isTeamInfoVisible(state) || isSidePanelVisible(state) || selectAskAiDockShown(state));
