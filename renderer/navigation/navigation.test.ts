// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { addChats } from '../chats/lifecycle/chatUpdates';
import { panelOpened as scheduledOpened } from '../composer/scheduled/scheduledSlice';
import { toggleIsImpMsg } from '../composer/send/draftActions';
import { pinsActions } from '../conversation/pins/pinsSlice';
import * as dialogs from '../foundation/dialogs/useIsTopDialog';
import { handleOpenFromOutside } from '../foundation/inputGuard/openedFromOutside';
import { store } from '../foundation/store/store';
import { onShiftActions } from '../people/onShift/onShiftSlice';
import { aChat } from '../server/chatAdapters/testRecords';
import { threadsActions } from '../threads/threadsSlice';
import { navigationSliceActions as actions } from './navigationSlice';
import { toggleTeamInfoPanel, uncoverConversation } from './panelThunks';
import { selectChatId } from './selectChatId';

/**
 * All tests use the same real store, so state outside the navigation slice can carry over from one
 * test to the next.
 */
const { dispatch } = store;

/** Returns the short names of the visible panels, for example "Notepad". */
const shown = () =>
  Object.entries(store.getState().navigation)
    .filter(([name, value]) => name.startsWith('show') && value === true)
    .map(([name]) => name.replace(/^show|Panel$/g, ''));

// The team info panel is open at the start of each test, so the expected lists also show which
// actions keep it and which close it.
beforeEach(() => {
  dispatch({ type: 'navigation/resetStates' });
  dispatch(toggleTeamInfoPanel(true));
});

// The names come in the order of the fields in the state. Home and the calendar close the team
// info panel, while the notepad keeps it. `askAiDockOnTop` doesn't start with "show", so it is
// never listed.
it.each([
  ['opening the notepad', actions.toggleNotepadPanel(true), ['TeamInfo', 'Notepad']],
  ['closing the notepad', actions.toggleNotepadPanel(false), ['TeamInfo', 'ChatNavigation']],
  ['opening Today', actions.toggleHomePanel(true), ['Home']],
  ['opening the calendar', actions.toggleCalendarPanel(true), ['Calendar']],
  ['opening Ask AI beside the conversation', actions.openAskAiDock(), ['ChatNavigation', 'AskAiDock']],
  ['closing all apps', actions.closeAllNavigationPanels(), ['ChatNavigation']],
  ['closing all panels', actions.closeEveryPanel(), []],
])('shows the expected panels after %s', (_name, action, panels) => {
  dispatch(action);
  expect(shown()).toEqual(panels);
});

it('Ask AI moves beside the conversation when a chat is opened, and stays open behind other side panels', () => {
  dispatch(actions.openAskAiPanel(true));
  // Ask AI filled the window and had replaced the chat list. Selecting a chat with a non-empty ID
  // closes that panel, and opens both the dock and the chat list.
  dispatch(actions.selectChat('P2'));
  expect(shown()).toEqual(['TeamInfo', 'ChatNavigation', 'AskAiDock']);
  expect(store.getState().navigation).toMatchObject({ selectedChatId: 'P2', askAiDockOnTop: true });
  // The navigation slice recognizes this action by its type alone. It lowers the dock but doesn't
  // close it.
  dispatch({ type: 'pins/panelOpened' });
  expect(store.getState().navigation).toMatchObject({ showAskAiDock: true, askAiDockOnTop: false });
});

it('shows only one side panel at a time, and closes it when a conversation is opened in a narrow window', () => {
  const place = { chatId: 'G5', roomId: 5 };
  // The keys must match the names that `open` returns, because the loop compares the two.
  const openings = {
    threads: threadsActions.panelOpened({ ...place, rootServerId: 70, highlightServerId: null }),
    pins: pinsActions.panelOpened(place),
    onShift: onShiftActions.panelOpened(place),
    scheduled: scheduledOpened(place),
    navigation: actions.setTeamInfoPanelVisible(true),
  };
  const open = () => {
    const { navigation, ...state } = store.getState();
    const sides = (['threads', 'pins', 'onShift', 'scheduled'] as const).filter((name) => state[name].panel !== null);
    return [...sides, ...(navigation.showTeamInfoPanel ? ['navigation'] : [])];
  };
  for (const [last, opening] of Object.entries(openings)) {
    // Opens all five panels before the one under test, so that it has to replace whatever is open.
    // For `threads`, this loop ends with the team info panel, which the next opening must close.
    for (const other of Object.values(openings)) dispatch(other);
    dispatch(opening);
    expect(open()).toEqual([last]);
    // In a wide window, nothing covers the conversation, so `uncoverConversation` must leave the
    // panel open. This also undoes the narrow window of the previous round.
    dispatch(actions.setNarrow(false));
    dispatch(uncoverConversation());
    expect(open()).toEqual([last]);
    dispatch(actions.setNarrow(true));
    dispatch(uncoverConversation());
    expect(open()).toEqual([]);
  }
});

it('keeps the keyboard focus in an open form when the user clicks a notification of the open chat', () => {
  // The `tabindex` lets the div take the focus, so that the focus can leave the input.
  document.body.innerHTML = '<div id="editableDiv" tabindex="0"></div><input />';
  dispatch(actions.selectChat('G5'));
  const form = document.querySelector('input');
  for (const isFormOpen of [false, true]) {
    vi.spyOn(dialogs, 'isPageCovered').mockReturnValue(isFormOpen);
    form?.focus();
    // Marks the next opening as a click on a notification. The chat is already selected, so
    // `selectChatId` itself decides whether to focus the composer.
    handleOpenFromOutside();
    dispatch(selectChatId('G5'));
    expect(document.activeElement === form).toBe(isFormOpen);
  }
});

// `selectChatId` doesn't return a promise to wait for. The checks directly after it therefore see
// only what it changes before its first `await`, which includes the selected chat.
it('the message that the user is writing stays important if they open the same chat again, but not in another chat', () => {
  const isImportant = () => store.getState().sendBar.isImportantMsg;
  dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5 }), G6: aChat({ id: 'G6', teamId: 6 }) }));
  dispatch(selectChatId('G5'));
  dispatch(toggleIsImpMsg(true));
  dispatch(selectChatId('G5'));
  expect(isImportant()).toBe(true);
  dispatch(selectChatId('G6'));
  expect(isImportant()).toBe(false);
});
