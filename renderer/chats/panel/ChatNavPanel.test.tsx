// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act } from 'react';
import { flushSync } from 'react-dom';
import { beforeEach, expect, it, vi } from 'vitest';
import * as chatOperations from '../../askAi/service/chatOperations';
import { askAiActions } from '../../askAi/state/askAiSlice';
import { authSliceActions } from '../../auth/authSlice';
import { channelsActions } from '../../channels/channelsSlice';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { deliverMenuCommand } from '../../navigation/menuCommands';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { selectChatId } from '../../navigation/selectChatId';
import { addTeams, type Team } from '../../people/teams/teamDataSlice';
import { setLocalPref } from '../../preferences/localPref';
import type { Chat } from '../../server/chatAdapters/records';
import { aChat } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import { transactions } from '../../server/transactions';
import '../lifecycle/ChatsActions';
import {
  addChats,
  addPinnedList,
  setIsChatsListInProgress,
  setIsShowUnreadChats,
  setOpenedList,
  updateChat,
} from '../lifecycle/chatUpdates';
import { ChatNavPanelContainer } from '../navigation/ChatNavPanelContainer';
import { chatNavigationActions } from '../navigation/chatNavigationActions';
import { CHAT_ROW_HEIGHT } from '../rows/listedChats';
import * as sections from './chatSections';
import { chooseChat } from './chooseChat';

/**
 * Names of the rows in the order in which they were rendered, with one entry for each render.
 * Vitest moves `vi.mock` above this line, which works because the mocked row reads `drawn` only
 * when it renders.
 */
const drawn: string[] = [];
vi.mock('../../channels/TeamChatRow', () => ({
  TeamChatRow: ({ team }: { team: Team }) => {
    drawn.push(team.name);
    return team.name;
  },
}));

/** Waits for the next frame, in which the list shows its new order. */
const nextFrame = () => act(() => new Promise<void>((resolve) => requestAnimationFrame(() => setTimeout(resolve))));
/** Advances the fake timers by `ms`, and then by one more frame, which renders the result. */
async function pass(ms: number): Promise<void> {
  // Each step has its own `act`, so that React has rendered the result of the first before the
  // second begins. 20 ms are a little more than one frame at 60 Hz.
  for (const each of [ms, 20]) await act(() => vi.advanceTimersByTimeAsync(each));
}
/**
 * The async `act` also flushes the effects and promise callbacks that the action causes, so that a
 * test can check the page on its next line.
 */
const dispatch = (action: unknown) => act(async () => store.dispatch(action as never));
/**
 * Relies on `show`, which gives the chat of team 3 the ID G3. An unknown name leads to an ID that
 * no row has.
 */
const idOf = (name: string) =>
  `G${
    store
      .getState()
      .teamData.teamById.rows()
      .find((team) => team.name === name)?.id
  }`;
const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const listed = () => [...document.querySelectorAll('[data-chat-id]')].map(({ textContent }) => textContent);
const opened = () => store.getState().chats.byId.get(store.getState().navigation.selectedChatId)?.name;
/**
 * Clicks the first button of the row, which opens the chat. The close button, if there is one,
 * comes second.
 */
const click = (name: string) => act(async () => find(`[data-chat-id=${idOf(name)}] button`)?.click());
/**
 * The event must bubble to reach handlers further up, and be cancelable so that they can prevent
 * its default action.
 */
const press = (init: KeyboardEventInit, on: EventTarget | null = window) =>
  act(async () => on?.dispatchEvent(new KeyboardEvent('keydown', { cancelable: true, bubbles: true, ...init })));

async function type(text: string) {
  const input = find('input') as HTMLInputElement;
  // React overrides the `value` setter of an input that it controls and ignores an `input` event
  // if the value seems unchanged. The setter of the prototype bypasses that, so that React notices
  // the new text.
  const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set;
  await act(async () => {
    setValue?.call(input, text);
    input.dispatchEvent(new Event('input', { bubbles: true }));
  });
}

/**
 * Shows the panel with one chat for each name. The first name becomes chat G1 of team 1, the
 * second G2 of team 2, and so on. `fields` overrides properties of a chat by its name. The
 * returned function renders something else in the same page, or nothing if given null.
 */
async function show(names: readonly string[], fields: Record<string, Partial<Chat>> = {}) {
  const chats = names.map((name, at) =>
    aChat({ id: `G${at + 1}`, teamId: at + 1, name, isFullAckReceived: true, isDirty: false, ...fields[name] }),
  );
  const teams = names.map((name, at) => [at + 1, { id: at + 1, name } as Team]);
  store.dispatch(addTeams({ teams: Object.fromEntries(teams) }));
  store.dispatch(addChats(Object.fromEntries(chats.map((chat) => [chat.id, chat]))));
  store.dispatch(setOpenedList(chats.map(({ id }) => id)));
  const draw = pageForTest();
  await draw(<ChatNavPanelContainer />);
  // Forgets the first rendering, so that `drawn` holds only what a test causes later.
  drawn.length = 0;
  return draw;
}

// The store outlives each test, so the session, the navigation and the loading flag are reset
// here.
beforeEach(() => {
  endSession();
  localStorage.clear();
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ isLoggedIn: true, currentUserId: 7, sessionId: 'token' }));
  store.dispatch(setIsChatsListInProgress(false));
  // Requests stay pending forever, so no test depends on a server or runs into the handling of a
  // failed request.
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  // jsdom has no layout and returns no rectangles, which would make each element look hidden to
  // code that checks its visibility this way.
  HTMLElement.prototype.getClientRects = () => [{}] as never;
});

it('renders only the visible rows, and updates only the row of the chat that changed', async () => {
  const names = Array.from({ length: 3000 }, (_, at) => `room ${at + 1}`);
  await show(names);
  expect(listed().length).toBeLessThan(50);
  await dispatch(updateChat({ id: 'G3', lastMsgPreview: 'News' }));
  expect(drawn).toEqual(['room 3']);
  // A new message moves its chat to the top. The rows below move down without being rendered again.
  await dispatch(setOpenedList(['G2000', ...names.map((_, at) => `G${at + 1}`).filter((id) => id !== 'G2000')]));
  // The new order appears only in the next frame, so checking before it would still find the old
  // one.
  await nextFrame();
  // Room 2000 was outside the visible part and is rendered for the first time. Room 3 appears
  // once, from the update before, which shows that moving down has not rendered it again.
  expect([drawn, listed()[0]]).toEqual([['room 3', 'room 2000'], 'room 2000']);
});

it('while muted chats are hidden, opening a chat sorts the list again only if the chat is muted', async () => {
  setLocalPref({ hideMutedChats: true });
  await show(['alpha', 'beta', 'gamma'], { gamma: { isMuted: true } });
  // Spied on only after the panel is shown, so that the first sorting isn't counted.
  const sort = vi.spyOn(sections, 'sortChats');
  await click('beta');
  expect([opened(), listed(), sort.mock.calls.length]).toEqual(['beta', ['alpha', 'beta'], 0]);
  // Gamma is hidden and has no row to click, so it is opened through the store. As the open chat,
  // it is listed although it is muted.
  await dispatch(navigationSliceActions.selectChat('G3'));
  expect(listed()).toEqual(['alpha', 'beta', 'gamma']);
});

it('a second click on the badge of an unread chat does not hit the close button that has taken its place', async () => {
  await show(['alpha', 'beta'], { alpha: { isFullAckReceived: false, unreadCount: 1 } });
  const buttons = () => [...document.querySelectorAll(`[data-chat-id=${idOf('alpha')}] button`)];
  // `detail` 1 marks a mouse click, as opposed to a key press. `clientX` matters because the close
  // button stays away until the pointer has moved far enough.
  const point = (type: string, clientX: number) =>
    act(async () => buttons()[0]?.dispatchEvent(new MouseEvent(type, { clientX, detail: 1, bubbles: true })));
  await point('click', 320);
  await dispatch(updateChat({ id: 'G1', isFullAckReceived: true, unreadCount: 0 }));
  // The pointer is only 2 pixels from the click at 320, so the close button is still held back. At
  // 300, the distance is 20 pixels and the button appears.
  await point('pointermove', 322);
  expect([opened(), buttons().length]).toEqual(['alpha', 1]);
  await point('pointermove', 300);
  expect(buttons().length).toBe(2);
  // The same happens when the user unmutes the chat.
  buttons()[0]?.classList.add('unmute-mark');
  // The chat is already read and its close button visible. A click on a button with this class
  // must take the close button away again.
  await point('click', 320);
  expect(buttons().length).toBe(1);
});

it('a click on the open chat does not hide its close button, so that users can close several chats one after the other', async () => {
  await show(['alpha', 'beta'], { alpha: { isFullAckReceived: false } });
  const buttons = () => [...document.querySelectorAll(`[data-chat-id=${idOf('alpha')}] button`)];
  // The first click is like one by keyboard, which only opens the chat.
  for (const detail of [0, 1]) {
    await act(async () => buttons()[0]?.dispatchEvent(new MouseEvent('click', { detail, bubbles: true })));
    // Keeps the chat unread after both clicks, so that only the update after the loop makes room
    // for the close button.
    await dispatch(updateChat({ id: 'G1', isFullAckReceived: false }));
  }
  // No pointer movement follows. The close button must appear at once, because the last mouse
  // click was on a chat that was already open.
  await dispatch(updateChat({ id: 'G1', isFullAckReceived: true }));
  expect([opened(), buttons().length]).toEqual(['alpha', 2]);
});

it('a search finds a chat in a collapsed section, and Enter opens it', async () => {
  await show(['alpha', 'beta', 'omega gamma', 'gamma']);
  await dispatch(chatNavigationActions.setIsChannelsChatCollapsed(true));
  expect(listed()).toEqual([]);
  await type('ga');
  // Gamma comes before "omega gamma" although it is last in the list, and Enter opens this first
  // result. The search ignores the collapsed state but leaves the stored value as it is.
  expect([listed(), localStorage.getItem('isChannelsChatCollapsed')]).toEqual([['gamma', 'omega gamma'], 'true']);
  await press({ key: 'Enter' }, find('input'));
  // Enter also clears the search. The section is collapsed again, but the open chat remains
  // visible in it.
  expect([opened(), (find('input') as HTMLInputElement).value, listed()]).toEqual(['gamma', '', ['gamma']]);
});

it('scrolls to a chat that was opened from a search, and returns to the old scroll position after a cancelled search', async () => {
  const draw = await show(Array.from({ length: 90 }, (_, at) => `room ${at + 1}`));
  const list = () => find('[data-chat-list]') as HTMLElement;
  // Setting `scrollTop` in jsdom sends no event, so the list learns of the new position only
  // through the one dispatched here.
  const scrollTo = (top: number) => {
    list().scrollTop = top;
    return act(async () => list().dispatchEvent(new Event('scroll')));
  };
  // In the second round, the chat is already open, but the list must scroll to it again.
  for (const _ of ['closed', 'open']) {
    await scrollTo(0);
    await type('room 90');
    await press({ key: 'Enter' }, find('input'));
    // The chat in place n is expected at n row heights: 90 for the last of 90 rooms here, and 1
    // for a chat at the top in the next test.
    expect([opened(), list().scrollTop]).toEqual(['room 90', 90 * CHAT_ROW_HEIGHT]);
  }

  await scrollTo(900);
  // Three ways to leave the list and come back: a search cancelled with Escape, the filter for
  // unread chats, and removing the whole panel. They run one after the other without scrolling
  // again, so each also needs the position that the one before has restored.
  const roads = [
    [() => type('room 5'), () => press({ key: 'Escape' }, find('input'))],
    [() => dispatch(setIsShowUnreadChats(true)), () => dispatch(setIsShowUnreadChats(false))],
    [() => draw(null), () => draw(<ChatNavPanelContainer />)],
  ] as const;
  for (const [leave, comeBack] of roads) {
    await leave();
    // While the panel is removed, there is no list, which counts as 0 here.
    expect(find('[data-chat-list]')?.scrollTop ?? 0).toBe(0);
    await comeBack();
    expect([listed().length > 1, list().scrollTop]).toEqual([true, 900]);
  }
});

it('scrolls to the top when an old chat is opened from elsewhere, because the chat also moves there', async () => {
  const names = Array.from({ length: 99 }, (_, at) => `room ${at + 1}`);
  await show(names);
  // Both changes are in one `act`, so that the panel gets the opened chat and its new place
  // together.
  await act(async () => {
    store.dispatch(selectChatId('G90'));
    store.dispatch(setOpenedList(['G90', ...names.map((_, at) => `G${at + 1}`)]));
  });
  await nextFrame();
  // One row height is the position of the first chat. Scrolling to the old place of room 90 would
  // give 90 row heights.
  expect([listed()[0], find('[data-chat-list]')?.scrollTop]).toEqual(['room 90', CHAT_ROW_HEIGHT]);
});

it('a section says "No results found" only if another section has results', async () => {
  await show(['alpha', 'beta']);
  await dispatch(setOpenedList(['G2']));
  await dispatch(addPinnedList(['G1']));
  const text = () => find('[data-chat-list]')?.textContent;
  await type('beta');
  // Beta is only in the second section, so the pinned one reports no results. The end of the
  // pattern makes sure that the message doesn't appear a second time.
  expect(text()).toMatch(/^PINNEDNo results foundChannelsbeta(?!.*No results found)/);
  // Nothing matches in either section, so neither may show the message.
  await type('gamma');
  expect(text()).not.toContain('No results found');
});

it('opens the right chat when the user pastes its name into the search box and immediately presses Enter', async () => {
  await show(['alpha', 'beta', 'gamma']);
  const input = find('input') as HTMLInputElement;
  const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set;
  await act(async () => {
    setValue?.call(input, 'gam');
    flushSync(() => void input.dispatchEvent(new Event('input', { bubbles: true })));
    // Proves that the list still shows the results for the old text when Enter is pressed. Without
    // this state, the test would also pass if Enter simply took the first visible row, which is
    // alpha.
    expect(listed()).toHaveLength(3);
    input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', cancelable: true, bubbles: true }));
  });
  expect(opened()).toBe('gamma');
});

it('when the user searches for a colleague and presses Enter before the results arrive, opens their chat instead of sending the name to Ask AI', async () => {
  await show(['alpha']);
  // Ask AI must be available, or the test could not tell whether Enter prefers the colleague.
  store.dispatch(askAiActions.askAiSettingsLoaded({ available: true, retrievalEnabled: true } as never));
  let respond = (_rows: unknown) => {};
  // The test keeps `resolve` in `respond`, so that it decides when the search results arrive.
  vi.spyOn(transactions, 'getRequest').mockReturnValue(new Promise((resolve) => (respond = resolve)) as never);
  const ask = vi.spyOn(chatOperations, 'searchChat');
  const start = vi.spyOn(chatService, 'createRoom').mockResolvedValue(undefined as never);
  await type('Ana Lima');
  // Enter is pressed only once the request is under way, so that it falls between the request and
  // its answer.
  await vi.waitFor(() => expect(transactions.getRequest).toHaveBeenCalled());
  await press({ key: 'Enter' }, find('input'));
  await act(async () => respond({ conversations: [], people: [{ id: 9, name: 'Ana Lima' }] }));
  // The second argument of `createRoom` holds the members. The ID 9 comes from the late answer, so
  // the key press must have waited for it.
  await vi.waitFor(() => expect(start.mock.calls[0]?.[1]).toMatchObject({ memberUserIds: [9] }));
  expect(ask).not.toHaveBeenCalled();
});

it('a search shows the first five matching chats, and all of them after a click on "Show more"', async () => {
  const names = Array.from({ length: 9 }, (_, at) => `room ${at + 1}`);
  await show(names);
  await type('room');
  expect(listed()).toEqual(names.slice(0, 5));
  // `click()` sends an event with `detail` 0, like a key press. That is why the focus moves to a
  // row afterwards, unlike in the next test.
  await act(async () => find('[data-chat-list] [data-search-row]')?.click());
  expect(listed()).toEqual(names);
  // The focus lands on the last row that was visible before the click, so the user continues from
  // there.
  expect(document.activeElement?.textContent).toBe('room 5');
  // A new search text limits the results to five again, even though the same nine chats match.
  await type('roo');
  expect(listed()).toEqual(names.slice(0, 5));
});

it('keeps the focus in the search box after a mouse click on "Show more"', async () => {
  await show(Array.from({ length: 9 }, (_, at) => `room ${at + 1}`));
  await type('room');
  // The dispatched event doesn't move the focus by itself, so the search box is focused first and
  // must still be focused afterwards.
  find('input')?.focus();
  // After a key press, `detail` would be 0.
  const click = new MouseEvent('click', { bubbles: true, detail: 1 });
  await act(async () => find('[data-chat-list] [data-search-row]')?.dispatchEvent(click));
  expect([listed().length, document.activeElement]).toEqual([9, find('input')]);
});

it('keeps the focus in the search box when the user drags the scroll bar of the results', async () => {
  await show(['alpha']);
  await type('al');
  // Browsers move the focus unless the `mousedown` event is cancelled. The target of a click on the scroll bar is the
  // list itself.
  const movesFocus = (selector: string) =>
    find(selector)?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
  // `dispatchEvent` returns false if a handler has cancelled the event. So the list itself keeps
  // the focus where it is, while a click on a row may move it.
  expect([movesFocus('[data-chat-list]'), movesFocus('[data-chat-id]')]).toEqual([false, true]);
});

it('moves the focus between the rows and the search box with the arrow keys', async () => {
  await show(['alpha', 'beta']);
  const focused = () => document.activeElement?.closest('[data-chat-id]')?.textContent;
  await press({ key: 'ArrowDown' }, find('input'));
  await press({ key: 'ArrowDown' }, document.activeElement);
  expect(focused()).toBe('beta');
  await press({ key: 'Home' }, document.activeElement);
  expect(focused()).toBe('alpha');
  // Alpha is the first row, so the arrow leads out of the list and back to the search box.
  await press({ key: 'ArrowUp' }, document.activeElement);
  expect(document.activeElement).toBe(find('input'));
});

it('Tab and Shift+Tab into the chat list focus the open chat', async () => {
  await show(['alpha', 'beta', 'gamma']);
  await click('beta');
  const list = find('[data-chat-list]') as HTMLElement;
  // The list and its last child are both in the tab order. Tab reaches the list first and
  // Shift+Tab its last child, and either must pass the focus on to beta.
  for (const edge of [list, list.lastElementChild as HTMLElement]) {
    expect(edge.tabIndex).toBe(0);
    await act(async () => edge.focus());
    expect(document.activeElement?.textContent).toBe('beta');
    // Takes the focus away, so that the second round can't pass with the focus left over from the
    // first.
    await act(async () => (document.activeElement as HTMLElement).blur());
  }
});

it('focuses the next row when a chat is closed by keyboard', async () => {
  await show(['alpha', 'beta', 'gamma']);
  // The second button of the focused row closes its chat. `click()` sends `detail` 0, as a key
  // press on the button would.
  const close = () => document.activeElement?.closest('[data-chat-id]')?.querySelector<HTMLElement>('button + button');
  await press({ key: 'ArrowDown' }, find('input'));
  await press({ key: 'ArrowDown' }, document.activeElement);
  await act(async () => close()?.click());
  await nextFrame();
  expect([listed(), document.activeElement?.textContent]).toEqual([['alpha', 'gamma'], 'gamma']);
  // Gamma is the last row and has no next one, so the focus goes back to alpha.
  await act(async () => close()?.click());
  await nextFrame();
  expect([listed(), document.activeElement?.textContent]).toEqual([['alpha'], 'alpha']);
});

it('keeps the text cursor in the composer when a chat is closed by mouse', async () => {
  await show(['alpha']);
  const press = (button: number) =>
    find('[data-chat-id] button + button')?.dispatchEvent(
      new MouseEvent('mousedown', { button, bubbles: true, cancelable: true }),
    );
  // A middle click must take the focus away from the composer, because Linux would paste text there.
  expect([press(0), press(1)]).toEqual([false, true]);
});

it('keyboard shortcuts and menu commands open other chats, except while a dialog is open', async () => {
  // Gamma is unread and lies directly below beta, alpha directly above it.
  await show(['alpha', 'beta', 'gamma'], { gamma: { isFullAckReceived: false } });
  await click('beta');
  await press({ key: 'ArrowDown', altKey: true });
  expect(opened()).toBe('gamma');
  // Goes back to the chat that was open before, which is beta. The menu command then moves up by
  // one row, to alpha.
  await press({ key: '[', ctrlKey: true });
  expect(opened()).toBe('beta');
  await act(async () => deliverMenuCommand('chat.previous'));
  expect(opened()).toBe('alpha');
  // Cmd+F is for browser tabs on macOS.
  for (const modifier of ['ctrlKey', 'metaKey']) {
    // Without this, the search box would still be focused from the first round, and the second key
    // would prove nothing.
    await act(async () => (document.activeElement as HTMLElement).blur());
    await press({ key: 'f', [modifier]: true });
    expect(document.activeElement).toBe(find('input'));
  }
  // Beta lies below alpha, so without the dialog the same keys would open it.
  await pageForTest()(<Dialog opened onClose={() => {}} />);
  await press({ key: 'ArrowDown', altKey: true });
  expect(opened()).toBe('alpha');
});

it('asks whether to mark all chats as read when Shift+Escape is released, not when it is pressed', async () => {
  await show(['alpha']);
  const question = () => store.getState().modals.confirmDialog.question;
  const release = () => act(async () => window.dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape' })));
  await press({ key: 'Escape', shiftKey: true });
  // When the window loses the focus, the earlier press is forgotten. The release that follows must
  // therefore not ask anything.
  await act(async () => window.dispatchEvent(new Event('blur')));
  await release();
  expect(question()).toBeNull();
  await press({ key: 'Escape', shiftKey: true });
  expect(question()).toBeNull();
  await release();
  expect(question()).toMatchObject({ kind: 'markAllAsRead' });
});

it.each([
  ['in the list', () => click('beta')],
  ['with Ctrl+K', () => dispatch(selectChatId('G2'))],
])(
  'removes a read chat from the list of unread chats after the user has opened another chat %s',
  async (_how, open) => {
    // Gamma is read from the start and never appears in the list of unread chats.
    await show(['alpha', 'beta', 'gamma'], {
      alpha: { isFullAckReceived: false },
      beta: { isFullAckReceived: false, hasImportantMessages: true },
    });
    await dispatch(setIsShowUnreadChats(true));
    // Waits for a real frame, so the fake timers may be turned on only after it.
    await nextFrame();
    expect(listed()).toEqual(['alpha', 'beta']);
    vi.useFakeTimers();
    await click('alpha');
    await dispatch(updateChat({ id: 'G1', isFullAckReceived: true }));
    await open();
    await dispatch(updateChat({ id: 'G2', isFullAckReceived: true }));
    // Alpha is read and no longer open, but its row stays for a moment. It is gone once 500 ms
    // have passed, while beta stays because it is open.
    expect(listed()).toEqual(['alpha', 'beta']);
    await pass(500);
    expect(listed()).toEqual(['beta']);
    // Clicking the chat that is already open must not count as leaving it, so beta is still listed
    // after another 500 ms.
    await click('beta');
    await pass(500);
    vi.useRealTimers();
    expect(listed()).toEqual(['beta']);
  },
);

it('keeps a read chat in the list of unread chats if it gets a new message or the user quickly returns to it', async () => {
  await show(['alpha', 'beta', 'gamma'], {
    alpha: { isFullAckReceived: false },
    beta: { isFullAckReceived: false },
    gamma: { isFullAckReceived: false },
  });
  await dispatch(setIsShowUnreadChats(true));
  await nextFrame();
  vi.useFakeTimers();
  // Opens and reads the three chats in turn. The fake clock stands still meanwhile, so alpha and
  // beta are still waiting to be removed when the loop ends.
  for (const name of ['alpha', 'beta', 'gamma']) {
    await click(name);
    await dispatch(updateChat({ id: idOf(name), isFullAckReceived: true }));
  }
  // Alpha becomes unread again, and the click below returns to beta before its time is up. Only
  // gamma is both read and left, so only gamma disappears.
  await dispatch(updateChat({ id: 'G1', isFullAckReceived: false }));
  await click('beta');
  await pass(500);
  vi.useRealTimers();
  expect(listed()).toEqual(['alpha', 'beta']);
});

it('keeps a chat in the list of unread chats if it was reported as read right before the user returned to it', async () => {
  await show(['alpha', 'beta'], { alpha: { isFullAckReceived: false }, beta: { isFullAckReceived: false } });
  await dispatch(setIsShowUnreadChats(true));
  // The chat is read and marked as not shown when the user chooses it. No frame is awaited in
  // between, so the choice comes before the list can show a new order.
  await dispatch(updateChat({ id: 'G1', isFullAckReceived: true, isShowChat: false }));
  await dispatch(chooseChat('G1'));
  await nextFrame();
  expect(listed()).toEqual(['alpha', 'beta']);
});

it('the arrow keys move a pinned chat while its drag handle is focused', async () => {
  await show(['alpha', 'beta', 'gamma']);
  // Empties the other section, so that each chat appears only once, as a pinned one.
  await dispatch(setOpenedList([]));
  await dispatch(addPinnedList(['G1', 'G2', 'G3']));
  await nextFrame();
  await press({ key: 'ArrowDown' }, find('[data-id=G1] .item-move'));
  expect(store.getState().chats.pinnedChatIds).toEqual(['G2', 'G1', 'G3']);
  // The move must neither lose a row nor show one twice.
  expect(listed()).toHaveLength(3);
});

it('can limit a search to the open conversation, but not to another one', async () => {
  await show(['alpha', 'beta']);
  await click('alpha');
  // The ID is passed as text and becomes the number 1, the team ID of alpha, which is open. The
  // search box then gets the focus, and its title names the conversation.
  await dispatch(chatNavigationActions.setChatSearchScope('1', 'alpha'));
  expect([document.activeElement, find('input')?.title]).toEqual([find('input'), 'Search messages in alpha']);
  await type('news');
  // In this mode, the text searches for messages, so no chats are listed.
  expect(listed()).toEqual([]);
  await click('alpha');
  // Alpha is open, so a scope for beta is dropped. The ID "two" below isn't a number and gives no
  // scope either.
  await dispatch(chatNavigationActions.setChatSearchScope('2', 'beta'));
  expect(store.getState().chatNavigation.searchScope).toBeNull();
  await dispatch(chatNavigationActions.setChatSearchScope('two'));
  expect(store.getState().chatNavigation.searchScope).toBeNull();
});

it.each(['', 'news'])(
  'Escape ends the search in a conversation and focuses its composer (search text: "%s")',
  async (text) => {
    // The panel is shown without a composer, so this element with the ID "editableDiv" takes its
    // place and must receive the focus.
    const composer = document.body.appendChild(document.createElement('textarea'));
    composer.id = 'editableDiv';
    await show(['alpha']);
    await click('alpha');
    await dispatch(chatNavigationActions.setChatSearchScope('1', 'alpha'));
    await type(text);
    await press({ key: 'Escape' }, find('input'));
    const { chats, chatNavigation } = store.getState();
    // One press of Escape must do all three, even if there is text that it could have cleared
    // first.
    expect([chats.chatSearchString, chatNavigation.searchScope, document.activeElement]).toEqual(['', null, composer]);
    // Removed so that the second run doesn't find two elements with the same ID.
    composer.remove();
  },
);

it('after a sign-in, shows no chats until the chat list is loaded', async () => {
  // Set before the panel is shown, so that its first rendering already belongs to a loading list.
  store.dispatch(setIsChatsListInProgress(true));
  await show([]);
  store.dispatch(addTeams({ teams: { 1: { id: 1, name: 'alpha' } as Team } }));
  store.dispatch(addChats({ G1: aChat({ id: 'G1', teamId: 1, name: 'alpha' }) }));
  await dispatch(setOpenedList(['G1']));
  // The chat and its place in the list are already in the store, but only the loading status is
  // shown. Once the flag is cleared, alpha appears without any more data.
  expect([listed(), find('[data-chat-list] [role=status]')]).toEqual([[], expect.anything()]);
  await dispatch(setIsChatsListInProgress(false));
  expect(listed()).toEqual(['alpha']);
});

it('still offers the chat with yourself while the chat list is loaded again', async () => {
  await show(['alpha']);
  await dispatch(authSliceActions.configSuccess({ conf: { NoteToSelfEnabled: true } }));
  const hint = 'Jot things down for yourself';
  const text = () => find('[data-chat-list]')?.textContent;
  // The first page of the chat list has not been read yet, so it is still unknown whether the chat
  // with yourself exists, and the row is not offered.
  await dispatch(setIsChatsListInProgress(true));
  expect(text()).not.toContain(hint);
  // From here on, the first page counts as read. That survives the later reload, so the row stays
  // while the list is loading again.
  await dispatch(channelsActions.roomListFirstPageSettled({ read: true }));
  await dispatch(setIsChatsListInProgress(false));
  expect(text()).toContain(hint);
  await dispatch(setIsChatsListInProgress(true));
  expect(text()).toContain(hint);
});

it('tells the user when there are no chats, and when they could not be loaded', async () => {
  await show([]);
  // Only the ID of this chat is stored on this device. The chat itself isn't loaded, so the list is still empty.
  await dispatch(setOpenedList(['G9']));
  const text = () => find('[data-chat-list]')?.textContent;
  expect(text()).toContain('No chats found');
  await dispatch(channelsActions.roomListFirstPageFailed('The server rests.'));
  // `textContent` joins the heading, the server's message and the button without spaces, hence the
  // missing gaps in the expected text.
  expect(text()).toContain('Couldn’t load your conversations.The server rests.Try again');
  // A new attempt shows the loading status again, even though the failure before it is still the
  // last result.
  await dispatch(setIsChatsListInProgress(true));
  expect(find('[data-chat-list] [role=status]')).not.toBeNull();
});
