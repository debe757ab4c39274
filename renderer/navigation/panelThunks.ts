import { applyLanding } from '../bootstrap/applyLanding';
import { resetTeamInfoPanel } from '../channels/teamInfo/teamInfoSlice';
import type { AppThunk } from '../foundation/store/store';
import { navigationSliceActions as actions } from './navigationSlice';

/** Opens or closes the panel with the user's own profile. Without `show`, switches between open and closed. */
export const toggleProfilePreviewPanel =
  (show?: boolean): AppThunk =>
  (dispatch, getState) => {
    const isShown = show ?? !getState().navigation.showProfilePreviewPanel;
    dispatch(actions.setProfilePreviewPanelVisible(isShown));
    // Users without access to the chat have no chat list that could replace the profile.
    if (!isShown) dispatch(applyLanding());
  };

export const toggleConnectivityCheckModal =
  (show?: boolean): AppThunk =>
  (dispatch, getState) => {
    dispatch(actions.setConnectivityModalVisible(show ?? !getState().navigation.isOpenConnectivityCheckModal));
  };

/**
 * Opens or closes the panel with the members or files of a chat. It stays open when the user switches between members
 * and files.
 */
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

/** `false` blocks the whole window and shows a spinner. `true` makes the window usable again. */
export const toggleUI = (enable = true) => actions.enableWholeUISpinner(!enable);
