import type { RootState } from '../../foundation/store/store';
import { selectRealtimeUnavailable } from '../../realtime/state/tarnisRealtimeSelectors';

const isChatViewOpen = ({ chatViews }: RootState): boolean => Boolean(chatViews?.open);

/** The chat that its row shows as open: none while something else lies over the conversation. */
export const selectDrawnChatId = (state: RootState): string =>
  state.channels.browse.open || isChatViewOpen(state) ? '' : state.navigation.selectedChatId;

/** Whether what is known of people's presence is up to date. */
export const selectIsPresenceLive = (state: RootState): boolean =>
  state.navigation.isOnline && !selectRealtimeUnavailable(state);
