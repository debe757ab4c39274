import type { RootState } from '../../foundation/store/store';
import { selectRealtimeUnavailable } from '../../realtime/state/tarnisRealtimeSelectors';

const isChatViewOpen = ({ chatViews }: RootState): boolean => Boolean(chatViews?.open);

/** The chat whose row is highlighted. Empty while another view covers the conversation. */
export const selectHighlightedChatId = (state: RootState): string =>
  state.channels.browse.open || isChatViewOpen(state) ? '' : state.navigation.selectedChatId;

/** False without a connection to the server, because the online status of other users may be outdated. */
export const selectIsPresenceLive = (state: RootState): boolean =>
  state.navigation.isOnline && !selectRealtimeUnavailable(state);
