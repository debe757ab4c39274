import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { toggleTeamInfoPanel } from '../../navigation/panelThunks';
import { selectIsRestricted } from '../../people/selectIsRestricted';
import { selectRealtimeUnavailable } from '../../realtime/state/tarnisRealtimeSelectors';
import { initAddMembersModal } from '../addMembers/addMembers';
import { getFilesListAsync } from './loadRoomFiles';
import { getMembersListAsync } from './loadRoomMembers';
import { TeamInfoPanel } from './TeamInfoPanel';
import { resetTeamInfoPanel } from './teamInfoSlice';

const load =
  (loadMore = false): AppThunk =>
  (dispatch, getState) => {
    const { typeOfPanel, isGroup } = getState().teamInfo;
    if (typeOfPanel === 'files') void dispatch(getFilesListAsync(loadMore));
    else if (isGroup) void dispatch(getMembersListAsync(loadMore));
  };

const close = (): AppThunk => (dispatch) => {
  dispatch(resetTeamInfoPanel());
  dispatch(toggleTeamInfoPanel(false));
};

function selectMayAddMembers(state: RootState): boolean {
  const chat = state.chats.byId.get(state.navigation.selectedChatId);
  return (
    chat?.isGroupChat === true &&
    chat.canAddMembers === true &&
    chat.canSeeMembers === true &&
    !selectIsRestricted(state)
  );
}

export function TeamInfoPanelContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const { teamId, typeOfPanel, members, files } = useSelector((state: RootState) => state.teamInfo);
  const isConnected = useSelector((state: RootState) => state.navigation.isOnline && !selectRealtimeUnavailable(state));
  const mayAdd = useSelector(selectMayAddMembers);
  // biome-ignore lint/correctness/useExhaustiveDependencies: loads again for another room or another kind of list
  useEffect(() => {
    dispatch(load());
  }, [dispatch, teamId, typeOfPanel]);
  return (
    <TeamInfoPanel
      type={typeOfPanel}
      members={members}
      files={files}
      isConnected={isConnected}
      onAddMembers={mayAdd && teamId ? () => dispatch(initAddMembersModal(teamId)) : undefined}
      onLoadMore={() => dispatch(load(true))}
      onRetry={() => dispatch(load())}
      onClose={() => dispatch(close())}
    />
  );
}
