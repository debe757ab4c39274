import { type Action, createSlice, type PayloadAction } from '@reduxjs/toolkit';

export type ServerStatus = 'idle' | 'connected' | 'connect_failed';

/**
 * Only one of these panels is visible at a time, except that `showTeamInfoPanel` can be open together with another
 * panel.
 */
const panels = {
  showPeoplePanel: false,
  showTeamInfoPanel: false,
  showProfilePreviewPanel: false,
  showChatNavigationPanel: true,
  showNotepadPanel: false,
  showAskAiPanel: false,
  showClipsPanel: false,
  showDrivePanel: false,
  showHomePanel: false,
  showCalendarPanel: false,
};

type MainPanel = Exclude<keyof typeof panels, 'showTeamInfoPanel'>;

const initialState = {
  ...panels,
  showAskAiDock: false,
  askAiDockOnTop: false,
  /**
   * True when the window is too narrow for a panel beside the conversation. Such a panel then covers the conversation.
   */
  isNarrow: false,
  isOnline: true,
  isEnabledWholeUISpinner: false,
  isOpenConnectivityCheckModal: false,
  selectedChatId: '',
  appServerStatus: 'idle' as ServerStatus,
  socketServerStatus: 'idle' as ServerStatus,
};

type NavigationState = typeof initialState;

export const shownPanelOf = (state: NavigationState): string | undefined =>
  Object.keys(panels).find((panel) => panel !== 'showTeamInfoPanel' && state[panel as MainPanel]);

/** Shows a main panel. If `show` is false, shows the chat list instead. */
function showPanel(state: NavigationState, panel: MainPanel, show: boolean, keepsTeamInfo = true): void {
  const { showTeamInfoPanel } = state;
  Object.assign(state, panels, { showChatNavigationPanel: !show });
  if (keepsTeamInfo) state.showTeamInfoPanel = showTeamInfoPanel;
  state[panel] = show;
}

const toggle =
  (panel: MainPanel, keepsTeamInfo = true) =>
  (state: NavigationState, { payload }: PayloadAction<boolean>) =>
    showPanel(state, panel, payload, keepsTeamInfo);

const set =
  <Field extends keyof NavigationState>(field: Field) =>
  (state: NavigationState, { payload }: PayloadAction<NavigationState[Field]>) => {
    state[field] = payload;
  };

function setDock(state: NavigationState, isOpen: boolean): void {
  state.showAskAiDock = isOpen;
  state.askAiDockOnTop = isOpen;
}

/** Actions that open a side panel. Only one side panel is visible at a time, so the others are closed or covered. */
const SIDE_PANELS_OPENED = ['threads/panelOpened', 'pins/panelOpened', 'onShift/panelOpened', 'scheduled/panelOpened'];

const slice = createSlice({
  name: 'navigation',
  initialState,
  reducers: {
    togglePeoplePanel: toggle('showPeoplePanel'),
    toggleNotepadPanel: toggle('showNotepadPanel'),
    toggleClipsPanel: toggle('showClipsPanel'),
    toggleDrivePanel: toggle('showDrivePanel'),
    toggleHomePanel: toggle('showHomePanel', false),
    toggleCalendarPanel: toggle('showCalendarPanel', false),
    toggleChatNavigationPanel: toggle('showChatNavigationPanel'),
    setProfilePreviewPanelVisible: toggle('showProfilePreviewPanel'),
    openAskAiPanel(state, { payload }: PayloadAction<boolean>) {
      showPanel(state, 'showAskAiPanel', payload);
      if (payload) setDock(state, false);
    },
    setTeamInfoPanelVisible: set('showTeamInfoPanel'),
    openAskAiDock(state) {
      if (state.showAskAiPanel) showPanel(state, 'showChatNavigationPanel', true);
      state.showTeamInfoPanel = false;
      setDock(state, true);
    },
    closeAskAiDock: (state) => setDock(state, false),
    closeSidePanels(state) {
      state.showTeamInfoPanel = false;
      setDock(state, false);
    },
    lowerAskAiDock(state) {
      state.askAiDockOnTop = false;
    },
    closeAllNavigationPanels(state) {
      Object.assign(state, panels);
    },
    closeEveryPanel(state) {
      Object.assign(state, panels, { showChatNavigationPanel: false });
    },
    selectChat(state, { payload }: PayloadAction<string>) {
      state.selectedChatId = payload;
      if (!state.showAskAiPanel) return;
      state.showAskAiPanel = false;
      if (payload) {
        setDock(state, true);
        state.showChatNavigationPanel = true;
      }
    },
    setConnectivityModalVisible: set('isOpenConnectivityCheckModal'),
    enableWholeUISpinner: set('isEnabledWholeUISpinner'),
    setNarrow: set('isNarrow'),
    setOnlineStatus: set('isOnline'),
    setAppServerStatus: set('appServerStatus'),
    setSocketServerStatus: set('socketServerStatus'),
    resetStates: () => initialState,
  },
  extraReducers: (builder) =>
    builder.addMatcher(
      ({ type }) => SIDE_PANELS_OPENED.includes(type),
      (state) => {
        state.showTeamInfoPanel = false;
        // Ask AI stays open behind the new panel.
        state.askAiDockOnTop = false;
      },
    ),
});

export const navigationReducer = slice.reducer;
export const navigationSliceActions = slice.actions;

/**
 * Returns a function that returns true for an action that opens another side panel or closes all of them. `opened` is
 * the type of the action that opens this panel.
 */
export const closesSidePanel =
  (opened: string) =>
  (action: Action): boolean =>
    slice.actions.closeSidePanels.match(action) ||
    (slice.actions.setTeamInfoPanelVisible.match(action) && action.payload) ||
    (SIDE_PANELS_OPENED.includes(action.type) && action.type !== opened);
