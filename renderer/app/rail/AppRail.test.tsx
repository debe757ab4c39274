// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { bootstrapLoaded } from '../../bootstrap/desktopBootstrapSlice';
import { addChats, setIsShowUnreadChats, updateChat } from '../../chats/lifecycle/chatUpdates';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { featureEnabledSet } from '../../recorder/recorderSlice';
import { aChat } from '../../server/chatAdapters/testRecords';
import { AppRail } from './AppRail';

const { dispatch, getState } = store;
/**
 * A missing button is skipped silently, so a test notices it through the state that it expects
 * afterwards. The async `act` lets React finish the resulting updates.
 */
const click = (testId: string) =>
  act(async () => document.querySelector<HTMLElement>(`[data-testid=${testId}]`)?.click());

it('opens the preferences from the rail', async () => {
  await pageForTest()(<AppRail />);
  await click('nav-preferences');
  expect(getState().modals.settingsPreferenceModal.isOpenPreferenceModal).toBe(true);
});

it('a double click on the account button opens the user’s own profile and does not close it again', async () => {
  await pageForTest()(<AppRail />);
  const account = document.querySelector('[data-testid=nav-account]');
  // A browser sends two click events for a double click, with `detail` 1 and 2. Handling both as a
  // toggle would open the profile and close it at once.
  for (const detail of [1, 2]) {
    await act(async () => account?.dispatchEvent(new MouseEvent('click', { detail, bubbles: true })));
  }
  expect(getState().navigation.showProfilePreviewPanel).toBe(true);
});

it('a chat that was just read stays in the list of unread chats until the user opens another app in the rail', async () => {
  const chat = aChat({ id: 'G1', teamId: 1, isGroupChat: true, isShowChat: true, isFullAckReceived: false });
  // The filter is on before the chat arrives, and the chat is selected before it becomes read.
  // This is the situation in which a chat loses its reason to be listed while the user is still
  // looking at it.
  dispatch(setIsShowUnreadChats(true));
  dispatch(addChats({ G1: chat }));
  dispatch(navigationSliceActions.selectChat('G1'));
  dispatch(updateChat({ id: 'G1', isFullAckReceived: true }));
  const apps = ['chat', 'people'].map((key) => ({ key, accessible: true }));
  dispatch(bootstrapLoaded({ rail: { landing: null, apps }, business: { name: 'A' } } as never));
  const isListed = () => getState().chats.byId.get('G1')?.isShowChat;
  await pageForTest()(<AppRail />);
  // The chats are already open, so this click doesn't leave them and mustn't clear the read chat
  // from the list.
  await click('nav-chats');
  // Gives a delayed removal the chance to happen, without which the next expectation could pass
  // too early.
  await act(async () => new Promise((resolve) => setTimeout(resolve)));
  expect(isListed()).toBe(true);
  await click('nav-people');
  await vi.waitFor(() => expect(isListed()).toBe(false));
});

it.each([
  ['recorder', 'nav-recorder'],
  ['ask_ai', 'nav-ask-ai'],
])('opens the selected chat at its new messages when a second click closes the app "%s"', async (app, button) => {
  const apps = ['chat', app].map((key) => ({ key, accessible: true }));
  dispatch(bootstrapLoaded({ rail: { landing: null, apps }, business: { name: 'A' } } as never));
  dispatch(featureEnabledSet(true));
  // The chat starts without new messages, so the count of 3 below can only come from those that
  // arrive while the other app is open.
  dispatch(addChats({ G3: aChat({ id: 'G3', teamId: 3, isGroupChat: true, isDirty: false }) }));
  dispatch(navigationSliceActions.selectChat('G3'));
  await pageForTest()(<AppRail />);
  await click(button);
  // Messages arrive while the app is in front. Both landing fields are reset here, so the values
  // expected at the end must come from the second click.
  dispatch(updateChat({ id: 'G3', unreadCount: 3, isUnread: true, openUnreadCount: 0, landOnAnchorPending: false }));
  // A second click that comes too soon keeps the app open, so the test waits until the app counts
  // as visible.
  await act(async () => new Promise((resolve) => setTimeout(resolve, 500)));
  await click(button);
  expect(getState().chats.byId.get('G3')).toMatchObject({ openUnreadCount: 3, landOnAnchorPending: true });
  expect(getState().navigation).toMatchObject({ showChatNavigationPanel: true, showAskAiDock: false });
});

it('opens the selected chat at its new messages when the user returns from another app in the rail', async () => {
  const chat = aChat({ id: 'G2', teamId: 2, isGroupChat: true, unreadCount: 0, isDirty: false });
  const apps = ['chat', 'home', 'people'].map((key) => ({ key, accessible: true }));
  dispatch(bootstrapLoaded({ rail: { landing: null, apps }, business: { name: 'A' } } as never));
  dispatch(addChats({ G2: chat }));
  dispatch(navigationSliceActions.selectChat('G2'));
  await pageForTest()(<AppRail />);
  // The chat is also visible beside the people and the account menu.
  for (const [button, panel] of [
    ['nav-people', 'showPeoplePanel'],
    ['nav-account', 'showProfilePreviewPanel'],
    ['nav-chats', 'showChatNavigationPanel'],
  ] as const) {
    // Each round starts from the home page, which hides the conversation. Otherwise the next click
    // wouldn't bring the chat back into view.
    await click('nav-home');
    // Repeated in each round, because the previous return has already set the landing fields.
    dispatch(updateChat({ id: 'G2', unreadCount: 3, isUnread: true, openUnreadCount: 0, landOnAnchorPending: false }));
    await click(button);
    // The computed key checks the panel that belongs to the button, for example `showPeoplePanel`
    // after a click on "nav-people".
    expect(getState().navigation).toMatchObject({ [panel]: true, showHomePanel: false });
    expect(getState().chats.byId.get('G2')).toMatchObject({ openUnreadCount: 3, landOnAnchorPending: true });
  }

  // In a narrow window, a panel beside the chats covers the conversation. The user can't see the new messages, so they
  // stay unread.
  dispatch(navigationSliceActions.setNarrow(true));
  // Opens another panel first, so that the click on the chats below is a return and not a second
  // click on the open app.
  dispatch(navigationSliceActions.toggleNotepadPanel(true));
  dispatch(navigationSliceActions.setTeamInfoPanelVisible(true));
  dispatch(updateChat({ id: 'G2', unreadCount: 2, isUnread: true }));
  await click('nav-chats');
  // The room's details are still open after the return and cover the conversation, which is why
  // the count below must remain 2.
  expect(getState().navigation).toMatchObject({ showChatNavigationPanel: true, showTeamInfoPanel: true });
  expect(getState().chats.byId.get('G2')?.unreadCount).toBe(2);
});

// The columns are the description, whether the chat may be used, the milliseconds between the
// clicks, and whether the people panel is still open at the end.
it.each([
  ['keeps the app open if the user could not see it yet', true, 0, true],
  ['returns to the chats if the user could see the app', true, 500, false],
  ['keeps the app open if the user may not use the chat', false, 500, true],
])('a second click on the button of an app %s', async (_when, hasChat, afterMs, staysOpen) => {
  const apps = [
    { key: 'people', accessible: true },
    { key: 'chat', accessible: hasChat },
  ];
  dispatch(bootstrapLoaded({ rail: { landing: null, apps }, business: { name: 'A' } } as never));
  // The panel starts closed, so the first click opens the app and the second one is the click
  // under test.
  dispatch(navigationSliceActions.togglePeoplePanel(false));
  await pageForTest()(<AppRail />);
  // Simulates a second click before the app has appeared.
  if (afterMs === 0) vi.stubGlobal('requestAnimationFrame', () => 0);
  // `dispatchEvent` returns false when a handler has called `preventDefault`. For a mouse press,
  // that stops the browser from moving the focus to the button, so true means that the button may
  // take the focus.
  const takesFocus = () => {
    const press = new MouseEvent('mousedown', { bubbles: true, cancelable: true });
    return document.querySelector('[data-testid=nav-people]')?.dispatchEvent(press);
  };
  expect(takesFocus()).toBe(true);
  await click('nav-people');
  await act(async () => new Promise((resolve) => setTimeout(resolve, afterMs)));
  // Once the app is open, a press leaves the focus where it is. This holds in all three rows, even
  // if the app hasn't appeared yet.
  expect(takesFocus()).toBe(false);
  await click('nav-people');
  // Without access to the chat there is nothing to return to, so the app stays open even after 500
  // ms.
  expect(getState().navigation.showPeoplePanel).toBe(staysOpen);
});

it('a click on the button of the open app ends the editing of a one-line field, but not of a longer text', async () => {
  const apps = [{ key: 'people', accessible: true }];
  dispatch(bootstrapLoaded({ rail: { landing: null, apps }, business: { name: 'A' } } as never));
  // The app is open from the start, so each press below is on the button of the current app.
  dispatch(navigationSliceActions.togglePeoplePanel(true));
  await pageForTest()(
    <>
      <AppRail />
      <input id="name" />
      <textarea id="text" />
    </>,
  );
  // Focuses a field, presses the button and returns the id of the element that then has the focus.
  // A dispatched event doesn't move the focus by itself, so a change comes from the rail's own
  // handler.
  const focusAfterPress = (field: string, timeStamp: number) => {
    document.getElementById(field)?.focus();
    const press = new MouseEvent('mousedown', { bubbles: true, cancelable: true });
    // The time stamp of an event is read-only, so the test defines a property on the event itself
    // to choose when the press seems to happen.
    Object.defineProperty(press, 'timeStamp', { value: timeStamp });
    document.querySelector('[data-testid=nav-people]')?.dispatchEvent(press);
    return document.activeElement?.id;
  };
  // A press at time 0 lies before the app appeared, so it counts as too early and the field keeps
  // the focus.
  expect(focusAfterPress('name', 0)).toBe('name');
  // The largest number is later than any real time stamp. The press is repeated until the rail has
  // noted that the app is visible, and each try focuses the field again. After a blur the focus
  // falls back to the body, which has no id.
  await vi.waitFor(() => expect(focusAfterPress('name', Number.MAX_VALUE)).toBe(''));
  // The same late press must not interrupt a longer text. The wait above has already shown that
  // the rail is ready, so one try is enough.
  expect(focusAfterPress('text', Number.MAX_VALUE)).toBe('text');
});
