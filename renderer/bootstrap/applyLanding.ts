import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';
import { navigationSliceActions as navigation } from '../navigation/navigationSlice';
import type { RailAppKey } from '../server/apiSchemas/desktop';
import { selectLandingApp, selectRail, selectRailApp } from './bootstrapSelectors';

/**
 * The apps on the rail, each with the flag that shows its panel and the action that opens it. If several flags are set,
 * the first panel in this list is visible.
 */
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

/**
 * If the user may not open the current panel, opens the company's start app or, if this is disabled, the first enabled
 * app. If no app is enabled, closes all panels.
 */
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
