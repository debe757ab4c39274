// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { featureEnabledSet, meetingUpserted } from '../../aiNotepad/aiNotepadSlice';
import { notesCache } from '../../aiNotepad/notesCache/notesCache';
import { aNote } from '../../aiNotepad/testRecords';
import { authSliceActions } from '../../auth/authSlice';
import { bootstrapLoaded } from '../../bootstrap/desktopBootstrapSlice';
import { Dialog } from '../../foundation/dialogs/Dialog';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { deliverMenuCommand } from '../../navigation/menuCommands';
import { addUsers } from '../../people/addUpdatePeopleData';
import { aChat } from '../../server/chatAdapters/testRecords';
import '../lifecycle/ChatsActions';
import { addChats, setOpenedList } from '../lifecycle/chatUpdates';
import { QuickSwitcherContainer } from './QuickSwitcherContainer';
import { rankSendTargets, type SendTarget } from './switcherTargets';

/**
 * Defaults describe a read channel without messages, so each case names only the fields that
 * affect its order.
 */
const target = (name: string, fields: Partial<SendTarget> = {}): SendTarget => ({
  key: name,
  kind: 'channel',
  name,
  photo: null,
  unread: false,
  lastAt: 0,
  ...fields,
});

// Covers the rules of the ranking: an empty query gives only conversations, latest first; a
// leading "#" or "@" and upper case are ignored. For "#sal", the group, the note and the person
// that begin with "Sal" come in that order, although the note has the highest `lastAt`.
it.each([
  ['', ['#team-sales', 'Sales team', '#wholesales']],
  ['#sal', ['Sales team', 'Sales plan', 'Sally', '#team-sales', '#wholesales']],
  ['@SALES T', ['Sales team']],
  ['#team', ['#team-sales', 'Sales team']],
])('the quick switcher shows the best matches for "%s" first', (query, names) => {
  // Listed in an order that differs from every expected one, so leaving the targets unsorted can't
  // pass.
  const targets = [
    target('Sally', { kind: 'person' }),
    target('Sales plan', { kind: 'note', lastAt: 9 }),
    target('#wholesales', { lastAt: 1 }),
    target('Sales team', { kind: 'group', lastAt: 2 }),
    target('#team-sales', { lastAt: 3 }),
  ];
  expect(rankSendTargets(targets, query).map(({ name }) => name)).toEqual(names);
});

const dialog = () => document.querySelector('[role=dialog]');
const active = () => document.querySelector('[aria-selected=true]')?.textContent;
/**
 * The event must be cancelable, or `preventDefault` would have no effect, and must bubble so that
 * a press in the field also reaches the listener on the window.
 */
const press = (key: string, fields: KeyboardEventInit = {}, on: EventTarget | null = window) =>
  act(async () => on?.dispatchEvent(new KeyboardEvent('keydown', { key, cancelable: true, bubbles: true, ...fields })));
const inField = (key: string) => press(key, {}, document.querySelector('[role=combobox]'));

async function type(text: string) {
  const input = document.querySelector('[role=combobox]') as HTMLInputElement;
  await act(async () => {
    // React remembers the value set through the element itself and ignores an input event without
    // a change. The prototype's setter bypasses this, so `onChange` runs.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input, text);
    input.dispatchEvent(new Event('input', { bubbles: true }));
  });
}

it('the quick switcher opens with its shortcut, and lets the user open a conversation or search all chats', async () => {
  store.dispatch(authSliceActions.setCredentials({ isLoggedIn: true, currentUserId: 7, sessionId: 't' }));
  const chat = (id: number, name: string, lastMsgCreatedAt: number) =>
    aChat({ id: `G${id}`, teamId: id, name, lastMsgCreatedAt, archived: name === 'attic', isDirty: false });
  // The archived chat has the latest message, so it would come first if archived chats weren't
  // left out.
  const chats = [chat(1, 'alpha', 1), chat(2, 'beta', 2), chat(3, 'attic', 3)];
  store.dispatch(addChats(Object.fromEntries(chats.map((each) => [each.id, each]))));
  store.dispatch(setOpenedList(['G1', 'G2', 'G3']));
  store.dispatch(addUsers({ 9: { id: 9, name: 'Alma' } as never }));
  await pageForTest()(<QuickSwitcherContainer />);

  for (const wrong of [{ shiftKey: true }, { altKey: true }]) await press('k', { ctrlKey: true, ...wrong });
  const other = pageForTest();
  await other(<Dialog opened onClose={() => {}} title="Other" />);
  await press('k', { ctrlKey: true });
  expect(dialog()?.textContent).toBe('Other');
  // If the press above had opened the switcher behind the other dialog, the next press would close
  // it and the check after it would fail.
  await other(null);
  // The switcher must open right after the key press. Otherwise, the next letters would be typed into the chat.
  await press('k', { ctrlKey: true });
  expect(dialog()?.textContent).toMatch(/Recent.*beta.*alpha/);
  expect(dialog()?.textContent).not.toMatch(/attic|Alma/);
  // Caps Lock gives an upper-case letter without Shift. The second press closes the switcher.
  await press('K', { ctrlKey: true });
  expect(dialog()).toBeNull();

  await act(async () => deliverMenuCommand('chat.jumpTo'));
  await type('al');
  // Both names begin with "al", and a conversation comes before a person.
  expect(active()).toContain('alpha');
  await inField('ArrowDown');
  expect(active()).toContain('Alma');
  // New text makes the first match active again, although the second one was active before.
  await type('a');
  expect(active()).toContain('alpha');
  await inField('Enter');
  expect([dialog(), store.getState().navigation.selectedChatId]).toEqual([null, 'G1']);

  await press('k', { ctrlKey: true });
  await type(' al ');
  // From the first row, the up arrow wraps around to the last one, which is the search. Its text
  // shows the query without the spaces.
  await inField('ArrowUp');
  expect(active()).toBe('Search chats for “al”');
  await inField('Enter');
  expect([dialog(), store.getState().chats.chatSearchString]).toEqual([null, 'al']);
});

it('finds notes in the switcher, including those that are only in the notes cache', async () => {
  store.dispatch(authSliceActions.setCredentials({ isLoggedIn: true, currentUserId: 7, sessionId: 't' }));
  // The tests share one store, so the chats opened by the test above must be removed from the
  // list.
  store.dispatch(setOpenedList([]));
  store.dispatch(meetingUpserted(aNote(5, { title: 'Tent plan' })));
  // Note 5 is also in the store under a newer title, which must win over the cached one. Note 6 is
  // only in the cache.
  const kept = [
    aNote(5, { title: 'Old tent' }),
    aNote(6, { title: 'Tents', has_ai_lifecycle: false }),
    aNote(8, { title: ' ' }),
  ];
  vi.spyOn(notesCache, 'read').mockResolvedValue({ meetings: kept, meta: null, dropped: 0 });
  await pageForTest()(<QuickSwitcherContainer />);
  await press('k', { ctrlKey: true });
  await type('tent');
  expect(dialog()?.textContent).not.toContain('Tent plan');
  // Enabled while the switcher is open: the notes must appear without opening it again or typing.
  await act(async () => void store.dispatch(featureEnabledSet(true)));
  await vi.waitFor(() => expect(dialog()?.textContent).toMatch(/Tent planMeeting note.*TentsNote/));
  expect(dialog()?.textContent).not.toContain('Old tent');
  await inField('Enter');
  // Waits because the code that opens a note is imported on demand.
  await vi.waitFor(() => expect(store.getState().aiNotepad.selectedMeetingId).toBe('5'));
  expect(store.getState().navigation.showNotepadPanel).toBe(true);
  // If the editor had the focus, the switcher's shortcut would add a link to the note instead of opening the switcher again.
  expect(store.getState().aiNotepad.noteEditorFocusFor).toBeNull();
});

it('finds no conversations of an earlier session for users without access to the chat', async () => {
  store.dispatch(addChats({ G1: aChat({ id: 'G1', name: 'alpha', isDirty: false }) }));
  store.dispatch(setOpenedList(['G1']));
  store.dispatch(addUsers({ 9: { id: 9, name: 'Alma' } as never }));
  await pageForTest()(<QuickSwitcherContainer />);
  await press('k', { ctrlKey: true });
  await type('al');
  expect(dialog()?.textContent).toContain('alpha');
  // Access is withdrawn while the switcher is open. The chat is still in the store but must
  // disappear, whereas the person stays.
  await act(async () => void store.dispatch(bootstrapLoaded({ rail: { landing: 'people', apps: [] } } as never)));
  expect(dialog()?.textContent).toContain('Alma');
  expect(dialog()?.textContent).not.toContain('alpha');
});
