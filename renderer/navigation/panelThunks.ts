import { resetTeamInfoPanel } from '../channels/teamInfo/teamInfoSlice';
import type { AppThunk } from '../foundation/store/store';
import { navigationSliceActions as actions } from './navigationSlice';

/** Without a value, the panel is toggled. */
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

/** When the panel is open with another content, it switches to the requested one instead of closing. */
export const toggleTeamInfoPanel =
  (show?: boolean, panelType?: string): AppThunk =>
  (dispatch, getState) => {
    const { navigation, teamInfo } = getState();
    const isOtherContent = Boolean(panelType) && teamInfo.typeOfPanel !== panelType;
    const isShown = isOtherContent || (show ?? !navigation.showTeamInfoPanel);
    if (isShown) dispatch(resetTeamInfoPanel());
    dispatch(actions.setTeamInfoPanelVisible(isShown));
  };

/** In a narrow window, closes the panels that cover the conversation. */
export const uncoverConversation = (): AppThunk => (dispatch, getState) => {
  if (getState().navigation.isNarrow) dispatch(actions.closeSidePanels());
};

/** Blocks the window with a spinner when `enable` is false. */
export const toggleUI = (enable = true) => actions.enableWholeUISpinner(!enable);
