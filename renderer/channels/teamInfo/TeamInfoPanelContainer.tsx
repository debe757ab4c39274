/*
 * Connects the info panel to the store. It loads the list that fits the current room and type, and
 * the panel's callbacks for further pages and for retrying go through the same `load` thunk. While
 * files are shown, it also watches the messages of the selected chat and loads the files again
 * when a newer one appears. Closing resets the panel's state and then hides the panel.
 */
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
    // Read when the thunk runs, so a callback from an older render still loads the list that is
    // shown now. Members are loaded only for groups, files for other chats too.
    const { typeOfPanel, isGroup } = getState().teamInfo;
    if (typeOfPanel === 'files') void dispatch(getFilesListAsync(loadMore));
    else if (isGroup) void dispatch(getMembersListAsync(loadMore));
  };

/** Returns the latest message with a file while the files are shown. Ignores messages that are still being sent. */
function selectLatestFileMessage({ chats, messages, navigation, teamInfo }: RootState): string | undefined {
  if (teamInfo.typeOfPanel !== 'files') return undefined;
  // Searches from the newest message backwards and gives its key. As this is a plain string, other
  // changes to the messages don't render the container again.
  return chats.byId.get(navigation.selectedChatId)?.messageIds.findLast((key) => {
    const message = messages.byId.get(key);
    return message?.serverId && message.attachment?.id;
  });
}

/**
 * Loads the files again after a new one was shared. If the user has loaded further pages, they stay, because they are
 * looking for an older file.
 */
const refreshFiles = (): AppThunk => (dispatch, getState) => {
  // A load that is already running isn't started a second time. With `currentPage` 3, for example,
  // the list is left as it is.
  const { onProgress, currentPage } = getState().teamInfo.files;
  if (!onProgress && currentPage === 1) dispatch(load());
};

const close = (): AppThunk => (dispatch) => {
  dispatch(resetTeamInfoPanel());
  dispatch(toggleTeamInfoPanel(false));
};

function selectMayAddMembers(state: RootState): boolean {
  // Missing chat or missing flags count as no permission, because each flag has to be exactly
  // true.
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
  const latestFileMessage = useSelector(selectLatestFileMessage);
  useEffect(() => {
    // This also runs on mount if the chat already has a file message. The effect above has
    // dispatched its load by then, as effects run in the order in which they are written.
    if (latestFileMessage) dispatch(refreshFiles());
  }, [dispatch, latestFileMessage]);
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
