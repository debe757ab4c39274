import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';
import { navigationSliceActions as navigation } from '../navigation/navigationSlice';
import type { RailAppKey } from '../server/apiSchemas/desktop';
import { selectLandingApp, selectRail, selectRailApp } from './bootstrapSelectors';

/** The flag that shows an app, and the action that opens it; the first one shown is on screen. */
const panels = [
  ['ask_ai', 'showAskAiPanel', navigation.openAskAiPanel],
  ['ai_notepad', 'showNotepadPanel', navigation.toggleNotepadPanel],
  ['home', 'showHomePanel', navigation.toggleHomePanel],
  ['calendar', 'showCalendarPanel', navigation.toggleCalendarPanel],
  ['drive', 'showDrivePanel', navigation.toggleDrivePanel],
  ['recorder', 'showClipsPanel', navigation.toggleClipsPanel],
  ['people', 'showPeoplePanel', navigation.togglePeoplePanel],
  ['chat', 'showChatNavigationPanel', navigation.toggleChatNavigationPanel],
] as const satisfies ReadonlyArray<readonly [RailAppKey, string, unknown]>;

/** Moves on from an app that the person may not open to the one that their company lands on. */
export const applyLanding = (): AppThunk => (dispatch, getState) => {
  const state = getState();
  if (state.navigation.showProfilePreviewPanel || !selectRail(state)) return;
  const shown = panels.find(([, flag]) => state.navigation[flag])?.[0] ?? null;
  if (shown && selectRailApp(shown)(state)?.accessible === true) return;
  const landing = selectLandingApp(state);
  const panel = panels.find(([key]) => key === landing);
  dispatch(panel ? panel[2](true) : navigation.closeEveryPanel());
  log.info(`[desktopBootstrap] landed on ${landing} (was ${shown})`);
};
