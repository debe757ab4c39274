import { lateBound } from '../foundation/lateBound';
import { connectionChange, setServerStatus } from './connectionThunks';
import { navigationSliceActions as slice } from './navigationSlice';
import { toggleConnectivityCheckModal, toggleProfilePreviewPanel, toggleTeamInfoPanel, toggleUI } from './panelThunks';
import { refreshConfigAndMe, refreshCurrentData } from './refreshCurrentData';
import { selectChatId } from './selectChatId';

export const navigationActions = {
  togglePeoplePanel: slice.togglePeoplePanel,
  toggleNotepadPanel: slice.toggleNotepadPanel,
  openAskAiPanel: slice.openAskAiPanel,
  toggleClipsPanel: slice.toggleClipsPanel,
  toggleDrivePanel: slice.toggleDrivePanel,
  toggleHomePanel: slice.toggleHomePanel,
  toggleCalendarPanel: slice.toggleCalendarPanel,
  closeAllNavigationPanels: slice.closeAllNavigationPanels,
  selectChat: slice.selectChat,
  setAppServerStatus: slice.setAppServerStatus,
  setSocketServerStatus: slice.setSocketServerStatus,
  toggleChatNavigationPanel: slice.toggleChatNavigationPanel,
  enableWholeUISpinner: slice.enableWholeUISpinner,
  resetStates: slice.resetStates,
  toggleTeamInfoPanel,
  toggleConnectivityCheckModal,
  connectionChange,
  refreshCurrentData,
  selectChatId,
  setServerStatus,
  toggleProfilePreviewPanel,
  refreshConfigAndMe,
  toggleUI,
};

declare module '../foundation/lateBound' {
  interface LateBoundSlots {
    NavigationActions: Pick<typeof navigationActions, 'selectChatId' | 'connectionChange'>;
  }
}

lateBound.setNavigationActions({ selectChatId, connectionChange });
