import { channelsActions } from '../../channels/channelsSlice';
import type { AppThunk } from '../../foundation/store/store';
import { uncoverConversation } from '../../navigation/panelThunks';
import { returnToChat } from '../../navigation/selectChatId';
import { numberOrNull } from '../../server/chatAdapters/valueRules';
import { type ChatView, chatViewsActions } from './chatViewsSlice';
import { filterMentionsByRoom, loadThreadsView } from './loadChatViews';

export const showChatView =
  (view: ChatView): AppThunk =>
  (dispatch) => {
    dispatch(channelsActions.browseClosed());
    dispatch(chatViewsActions.viewOpened(view));
    dispatch(uncoverConversation());
  };

export const openThreadsView = (): AppThunk<Promise<void>> => async (dispatch) => {
  dispatch(showChatView('threads'));
  await dispatch(loadThreadsView());
};

/** Shows the mentions in one room, or in all rooms without `roomId`. */
export const openMentionsView =
  (roomId?: number | string | null): AppThunk<Promise<void>> =>
  async (dispatch) => {
    dispatch(showChatView('mentions'));
    await dispatch(filterMentionsByRoom(numberOrNull(roomId)));
  };

export const openDraftsView = () => showChatView('drafts');

export const closeChatView = (): AppThunk => (dispatch) => {
  dispatch(chatViewsActions.viewClosed());
  dispatch(returnToChat());
};
