import { lateBound } from '../../foundation/lateBound';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { toggleTeamInfoPanel } from '../../navigation/panelThunks';
import { getPeopleDataAsync } from '../../people/loadPeople';

/** Opens the direct chat with a member, where the company has direct chats. */
export const openMember =
  (personId: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { auth, peopleData } = getState();
    if (!(auth.conf.AllowPrivateChats ?? true)) return;
    try {
      dispatch(toggleTeamInfoPanel(false));
      if (!peopleData.peopleById.get(personId)?.name) await dispatch(getPeopleDataAsync(personId));
      await dispatch(lateBound.getChatsActions().openChat(personId, false));
    } catch (failure) {
      log.error('[TeamInfoPanel Action]: openMember', (failure as Error)?.stack);
    }
  };
