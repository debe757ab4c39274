import { resetTeamInfoPanel } from '../channels/teamInfo/teamInfoSlice';
import type { AppThunk } from '../foundation/store/store';
import { navigationSliceActions as actions } from './navigationSlice';

/** Without a value the panel changes to the opposite of what it is. */
export const toggleProfilePreviewPanel =
  (show?: boolean): AppThunk =>
  (dispatch, getState) => {
    dispatch(actions.setProfilePreviewPanelVisible(show ?? !getState().navigation.showProfilePreviewPanel));
  };

export const toggleConnectivityCheckModal =
  (show?: boolean): AppThunk =>
  (dispatch, getState) => {
    dispatch(actions.setConnectivityModalVisible(show ?? !getState().navigation.isOpenConnectivityCheckModal));
  };

/** The panel shows one of several contents; asking for another one keeps it open. */
export const toggleTeamInfoPanel =
  (show?: boolean, panelType?: string): AppThunk =>
  (dispatch, getState) => {
    const { navigation, teamInfo } = getState();
    const isOtherContent = Boolean(panelType) && teamInfo.typeOfPanel !== panelType;
    const isShown = isOtherContent || (show ?? !navigation.showTeamInfoPanel);
    if (isShown) dispatch(resetTeamInfoPanel());
    dispatch(actions.setTeamInfoPanelVisible(isShown));
  };

/** What somebody opens shows: a panel that would cover it gives way. */
export const uncoverConversation = (): AppThunk => (dispatch, getState) => {
  if (getState().navigation.isNarrow) dispatch(actions.closeSidePanels());
};

/** Lets the person use the window, or holds it behind a spinner. */
export const toggleUI = (enable = true) => actions.enableWholeUISpinner(!enable);
