import { lateBound } from '../../foundation/lateBound';
import type { AppThunk } from '../../foundation/store/store';
import { toggleTeamInfoPanel } from '../../navigation/panelThunks';

/** Opens the direct chat with a member, if the company allows direct chats. */
export const openMember =
  (personId: number): AppThunk =>
  (dispatch, getState) => {
    if (!(getState().auth.conf.AllowPrivateChats ?? true)) return;
    dispatch(toggleTeamInfoPanel(false));
    dispatch(lateBound.getChatsActions().openChat(personId, false));
  };
