// @vitest-environment jsdom
import { beforeEach, expect, it } from 'vitest';
import { store } from '../foundation/store/store';
import { navigationSliceActions as actions } from './navigationSlice';
import { toggleTeamInfoPanel } from './panelThunks';

const { dispatch } = store;

/** The panels on screen, under their short names. */
const shown = () =>
  Object.entries(store.getState().navigation)
    .filter(([name, value]) => name.startsWith('show') && value === true)
    .map(([name]) => name.replace(/^show|Panel$/g, ''));

beforeEach(() => {
  dispatch({ type: 'navigation/resetStates' });
  dispatch(toggleTeamInfoPanel(true));
});

it.each([
  ['a panel', actions.toggleNotepadPanel(true), ['TeamInfo', 'Notepad']],
  ['a panel that closes', actions.toggleNotepadPanel(false), ['TeamInfo', 'ChatNavigation']],
  ['Today', actions.toggleHomePanel(true), ['Home']],
  ['the calendar', actions.toggleCalendarPanel(true), ['Calendar']],
  ['the dock', actions.openAskAiDock(), ['ChatNavigation', 'AskAiDock']],
  ['a chat', actions.closeAllNavigationPanels(), ['ChatNavigation']],
  ['no app at all', actions.closeEveryPanel(), []],
])('shows %s', (_name, action, panels) => {
  dispatch(action);
  expect(shown()).toEqual(panels);
});

it('turns the open Ask AI panel into the dock beside a chat, and lowers it for a side panel', () => {
  dispatch(actions.openAskAiPanel(true));
  dispatch(actions.selectChat('P2'));
  expect(shown()).toEqual(['TeamInfo', 'ChatNavigation', 'AskAiDock']);
  expect(store.getState().navigation).toMatchObject({ selectedChatId: 'P2', askAiDockOnTop: true });
  dispatch({ type: 'pins/panelOpened' });
  expect(store.getState().navigation).toMatchObject({ showAskAiDock: true, askAiDockOnTop: false });
});
