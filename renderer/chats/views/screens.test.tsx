// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { openIntendedRow } from '../../foundation/inputGuard/movedRows';
import { recordPointer, recordPress } from '../../foundation/inputGuard/pointerActivity';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import * as clipboard from '../../foundation/utils/copyToClipboard';
import * as userActivity from '../../realtime/presence/userActivity';
import { toReminderRow } from '../../server/chatAdapters/listRows';
import type { ReminderRow } from '../../server/chatAdapters/records';
import { aChat, messagePayload } from '../../server/chatAdapters/testRecords';
import { chatService } from '../../server/chatService/chatService';
import * as composerExtras from '../../server/chatService/composerExtras';
import { threadDraftsKey } from '../../threads/threadDrafts';
import { addChats, addOpenChat, updateChat } from '../lifecycle/chatUpdates';
import { chatViewsActions } from './chatViewsSlice';
import { loadDeletedRooms } from './deleted/deletedRoomThunks';
import { RecentlyDeletedContainer } from './deleted/RecentlyDeletedContainer';
import { DraftsViewContainer } from './drafts/DraftsViewContainer';
import { loadMentionsView } from './loadChatViews';
import { MentionsViewContainer } from './mentions/MentionsViewContainer';
import { openThreadsView } from './openChatViews';
import { SavedViewContainer } from './saved/SavedViewContainer';
import { savedActions } from './saved/savedSlice';
import { MentionText } from './shared/MentionText';
import { ThreadsViewContainer } from './threads/ThreadsViewContainer';
import { UnreadsViewContainer } from './unreads/UnreadsViewContainer';

const { dispatch, getState } = store;
/**
 * Replaces a service method for a test. The cast drops its types, so that responses can be
 * partial.
 */
const service = (name: keyof typeof chatService) => vi.spyOn(chatService, name) as unknown as ReturnType<typeof vi.fn>;
const text = () => document.body.textContent ?? '';
const rows = () => [...document.querySelectorAll('li')].map(({ textContent }) => textContent);
/**
 * The label takes precedence over the visible text. A button labelled "Restore Room 3" is
 * therefore not found as "Restore", but it is still found when its text changes.
 */
const button = (name: string) =>
  [...document.querySelectorAll('button')].find((each) => (each.ariaLabel ?? each.textContent) === name);

/**
 * The store knows the chat as "G5" while the service uses the number 5 from `teamId`. Tests pass
 * the number and override just the fields that matter to them.
 */
function addChat(id: number, fields = {}): void {
  dispatch(
    addChats({ [`G${id}`]: aChat({ id: `G${id}`, teamId: id, name: `room-${id}`, unreadCount: 0, ...fields }) }),
  );
  dispatch(addOpenChat(`G${id}`));
}

beforeEach(() => {
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // Thread drafts are kept in localStorage, which resetting the store doesn't necessarily empty.
  localStorage.clear();
});

it('shows the text of a message without formatting, and the names of mentioned people', async () => {
  const ada = { mentionUserName: '12', mentionName: 'Ada Moss', id: '12' };
  const draw = pageForTest();
  await draw(
    <p>
      <MentionText
        text={'- **@12** and @99 fix `it`\n\n> [here](https://a.example) &amp; *go*, @Robin\n1. **Call**\n2. Buy'}
        mentionTags={{ 12: ada }}
        highlightNames={['Robin']}
      />
    </p>,
  );
  // Bullets, bold, code, quote and link marks disappear, while the numbers of an ordered list
  // stay. The blank line before the quote shrinks to a single line break.
  expect(document.querySelector('p')?.textContent).toBe('@Ada Moss and @99 fix it\nhere & go, @Robin\n1. Call\n2. Buy');
  const labels = [...document.querySelectorAll('.mention-label')];
  expect(labels.map((label) => label.classList.contains('self-label'))).toEqual([false, true]);
});

const groups = () =>
  [...document.querySelectorAll('section section')].map((group) => group.ariaLabel ?? group.getAttribute('aria-label'));

it('lists unread conversations with their newest messages, and loads a conversation again only when it has changed', async () => {
  const messages = Array.from({ length: 20 }, (_, at) =>
    messagePayload({ id: 90 - at, user_id: 8, body: `No. ${at}` }),
  );
  const read = service('listMessages').mockResolvedValue({ messages });
  // Room 5 has 12 unread messages. The view shows five of them, which leaves the "7 more" expected
  // below.
  addChat(5, { unreadCount: 12, lastMsgCreatedAt: 2 });
  addChat(6, { unreadCount: 1, lastMsgCreatedAt: 3 });
  addChat(7);
  // This chat has unread messages but no room ID to load them with, so it must get neither a group
  // nor a request.
  addChat(8, { unreadCount: 2, teamId: null });
  await pageForTest()(<UnreadsViewContainer />);
  // The newest conversation comes first: room 6 has the date 3 and room 5 the date 2. Room 7 has
  // nothing unread and is left out.
  expect(groups()).toEqual(['#room-6', '#room-5']);
  expect(text()).toContain('7 more — open the conversation');
  expect(read.mock.calls.map(([, room]) => room)).toEqual([6, 5]);
  await act(async () => dispatch(updateChat({ id: 'G6', unreadCount: 2 })));
  // Only the conversation that changed is read again, so a single 6 is added to the calls.
  expect(read.mock.calls.map(([, room]) => room)).toEqual([6, 5, 6]);
  // Finds the first such button on the page, which belongs to room 6.
  await act(async () => button('Mark read')?.click());
  await vi.waitFor(() => expect(groups()).toEqual(['#room-5']));
  // The loaded messages of a conversation that has been read are dropped from the store too, not
  // just hidden.
  expect(Object.keys(getState().unreadsView.groups)).toEqual(['G5']);
});

it('an unread conversation stays where it is when it gets a message, and others are added by date', async () => {
  service('listMessages').mockResolvedValue({ messages: [] });
  addChat(5, { unreadCount: 1, lastMsgCreatedAt: 2 });
  addChat(6, { unreadCount: 1, lastMsgCreatedAt: 3 });
  await pageForTest()(<UnreadsViewContainer />);
  // Room 5 is now newer than room 6, 4 against 3, but it must not jump above it while the user is
  // reading.
  await act(async () => dispatch(updateChat({ id: 'G5', unreadCount: 2, lastMsgCreatedAt: 4 })));
  expect(groups()).toEqual(['#room-6', '#room-5']);
  // With the real clock, the list could move before a slow machine checks it.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // While the pointer moves, nothing moves below it, so that "Mark read" marks the right conversation.
  recordPointer({ clientX: 1, clientY: 1, timeStamp: performance.now() } as MouseEvent);
  await act(async () => addChat(7, { unreadCount: 1, lastMsgCreatedAt: 5 }));
  // Room 7 has the newest date and would go to the top, which would push the other two down. It is
  // held back for now.
  expect(groups()).toEqual(['#room-6', '#room-5']);
  await act(async () => addChat(4, { unreadCount: 1, lastMsgCreatedAt: 1 }));
  // With fake timers, `vi.waitFor` moves the clock forward between its checks, so the pointer
  // comes to count as resting. Rooms 7 and 4 then go to the top and bottom by their dates, 5 and
  // 1, around the two that were already there.
  await vi.waitFor(() => expect(groups()).toEqual(['#room-7', '#room-6', '#room-5', '#room-4']));
});

it('"Mark read" still marks the right conversation when loaded messages have just pushed it down', async () => {
  // Collects the functions that answer the requests, so the test decides when the messages of a
  // conversation arrive.
  const respond: Array<(response: object) => void> = [];
  service('listMessages').mockImplementation(() => new Promise((resolve) => respond.push(resolve)));
  addChat(5, { unreadCount: 1, lastMsgCreatedAt: 2 });
  addChat(6, { unreadCount: 1, lastMsgCreatedAt: 3 });
  // Each heading and each message is 50 pixels high, and each button of a heading 100 pixels wide.
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockImplementation(function box(this: HTMLElement) {
    const row = this.closest('section section :is(header, li)');
    if (!row) return new DOMRect(0, 0, 1000, 1000);
    // jsdom has no layout, so positions are calculated from the order of the rows at the time of
    // the call. The third row starts at 100 pixels, and a row that is inserted above moves the
    // later ones by 50.
    const top = [...document.querySelectorAll('section section :is(header, li)')].indexOf(row) * 50;
    return new DOMRect(Math.max([...row.querySelectorAll('button')].indexOf(this as never), 0) * 100, top, 100, 50);
  });
  await pageForTest()(<UnreadsViewContainer />);
  // Takes the position of the button in the second heading, which is room 5, before any messages
  // have loaded. That heading starts at 50 pixels.
  const { x, y } =
    [...document.querySelectorAll('section section button:last-child')][1]?.getBoundingClientRect() ?? new DOMRect();
  // The first request was for room 6. Its message becomes the second row, at 50 pixels, and pushes
  // the heading of room 5 down to 100.
  await act(async () => respond[0]?.({ messages: [messagePayload({ id: 9, user_id: 8 })] }));
  // The click now lands on the new message, because that row is where the button was a moment ago.
  const target = document.querySelector('li');
  const click = { clientX: x, clientY: y, detail: 1, timeStamp: performance.now(), target } as unknown as MouseEvent;
  recordPress(click);
  await act(async () => void openIntendedRow(click));
  // The click still reaches the button that the user aimed at: room 5 is read and room 6 keeps its
  // unread message.
  expect([5, 6].map((id) => getState().chats.byId.get(`G${id}`)?.unreadCount)).toEqual([0, 1]);
});

it('sorts the threads when the view opens, but keeps them in place when one of them gets a reply later', async () => {
  // Loads the threads in the given order. The reply times fall from 100 with each place, so the
  // first ID has the newest reply.
  const open = (...ids: number[]) => {
    const threads = ids.map((id, place) => ({
      root: messagePayload({ id, room_id: 5, body: `T${id}` }),
      reply_count: 1,
      last_reply_at: 100 - place,
      latest_replies: [],
    }));
    service('listThreads').mockResolvedValue({ threads, next_before: null });
    return act(async () => void (await dispatch(openThreadsView())));
  };
  const shown = () => text().match(/T\d/g);
  await open(1, 2, 3);
  // Puts a load in progress before the view is drawn, as when the user has just opened it. The
  // next result therefore still belongs to the opening and may sort the threads, which is why 3,
  // 1, 2 is accepted below.
  dispatch(chatViewsActions.threadsLoadStarted({}));
  await pageForTest()(<ThreadsViewContainer />);
  expect(shown()).toEqual(['T1', 'T2', 'T3']);
  await open(3, 1, 2);
  expect(shown()).toEqual(['T3', 'T1', 'T2']);
  await open(2, 3, 1);
  // The view has settled by now, so the new order 2, 3, 1 is ignored and the threads keep their
  // places.
  expect(shown()).toEqual(['T3', 'T1', 'T2']);
  // A user who comes back sees the threads with new replies at the top.
  vi.spyOn(userActivity, 'isUserAtWindow').mockReturnValue(false);
  await open(1, 2, 3);
  expect(shown()).toEqual(['T1', 'T2', 'T3']);
});

it('the arrow keys move from the heading to the first row, but scroll the list after Page Down', async () => {
  service('listMentions').mockResolvedValue({
    mentions: [{ id: 1, message_id: 4, room_id: 5, room_accessible: true }],
  });
  await dispatch(loadMentionsView());
  await pageForTest()(<MentionsViewContainer />);
  const press = (key: string) =>
    act(async () => document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true })));
  const isInRow = () => document.activeElement?.closest('li') != null;
  // Expects the view to have focused its heading when it was drawn. The first arrow key then has a
  // place to start from.
  const heading = document.activeElement as HTMLElement;
  await press('ArrowDown');
  expect(isInRow()).toBe(true);
  heading.focus();
  // After Page Down the user is scrolling, so the next arrow key must not move the focus into a
  // row.
  await press('PageDown');
  await press('ArrowDown');
  expect(isInRow()).toBe(false);
});

it('lists the drafts of chats and threads, but no thread drafts that are older than 30 days or belong to an unknown room', async () => {
  const at = Date.now();
  // One day past the limit of 30 days; 86,400,000 is the number of milliseconds in a day.
  const old = at - 31 * 86_400_000;
  const threads = {
    '5:21': { body: 'For @[Ada Moss](mention:12)', at },
    '5:22': { body: 'Old', at: old },
    '9:1': { body: 'No room', at },
  };
  localStorage.setItem(threadDraftsKey('|7'), JSON.stringify(threads));
  // Has both a preview from the server and typed text. The preview is the one that is listed.
  addChat(5, { draftPreview: 'From the server', messageBody: 'Typed', lastMsgCreatedAt: 1 });
  addChat(6, { messageBody: '<div>Two<br>lines</div>', lastMsgCreatedAt: 2 });
  // Nothing but a space is left of this draft without its tags, so it counts as empty and gets no
  // row.
  addChat(7, { messageBody: '<div> <br></div>' });
  await pageForTest()(<DraftsViewContainer />);
  // Chats are sorted by date, so room 6 with 2 comes before room 5 with 1. The thread draft
  // follows them although its time is far later.
  expect(rows()).toEqual([
    expect.stringContaining('#room-6Two\nlines'),
    expect.stringContaining('#room-5From the server'),
    expect.stringMatching(/#room-5Reply in thread.*For @Ada MossCopyDelete$/),
  ]);
});

it('lists the draft of a chat in which the user can no longer write, and copies the whole draft', async () => {
  const refusal = { code: 'admins_only', message: 'Only admins can post here.' };
  // The preview is cut off. Copying it would lose the rest, so the whole draft has to be requested
  // from the server.
  addChat(5, { draftPreview: 'Half a…', archived: true, canSendIM: false, lastMsgCreatedAt: 2 });
  addChat(6, { messageBody: 'Typed here', canSendIM: false, sendRestriction: refusal, lastMsgCreatedAt: 1 });
  vi.spyOn(composerExtras, 'getRoomDraft').mockResolvedValue({ draft: { body: 'Half a thought,\nand more' } } as never);
  const copy = vi.spyOn(clipboard, 'copyToClipboard').mockResolvedValue();
  await pageForTest()(<DraftsViewContainer />);
  expect(rows()).toEqual([
    expect.stringMatching(/#room-5This channel is archived.*Half a…CopyDelete$/),
    expect.stringContaining('#room-6Only admins can post here.Typed hereCopyDelete'),
  ]);
  // The first "Copy" belongs to room 5, the newer of the two.
  await act(async () => button('Copy')?.click());
  await vi.waitFor(() => expect(copy).toHaveBeenCalledWith('Half a thought,\nand more'));
});

it('offers to restore deleted rooms, one at a time', async () => {
  // Leaves out whatever a test doesn't pass, so room 3 has no `restorable_until` at all.
  const room = (id: number, members: object) => ({ id, name: `Room ${id}`, room_type: 'group', ...members });
  service('listDeletedRooms').mockResolvedValue({
    deleted_rooms: [
      room(1, { restorable_until: '2020-01-01T00:00:00Z', can_restore: true }),
      room(2, { restorable_until: '2020-01-01T00:00:00Z', can_restore: false }),
      room(3, { can_restore: true }),
    ],
    scope: 'own',
  });
  // This promise never settles, so the restore keeps running and its state can be checked.
  service('restoreDeletedRoom').mockReturnValue(new Promise(() => {}));
  await dispatch(loadDeletedRooms());
  await pageForTest()(<RecentlyDeletedContainer />);
  // Rooms 1 and 2 have the same past date, and `can_restore` decides between them: the first can
  // still be restored, the second can't. Room 3 has no date, so none is shown.
  expect(rows()).toEqual(['Room 1Any day nowRestore', "Room 2Can't be restored", 'Room 3Restore']);
  await act(async () => button('Restore Room 3')?.click());
  // While room 3 is being restored, the button of room 1 is disabled, so a second restore can't
  // start.
  expect([button('Restore Room 3')?.textContent, button('Restore Room 1')?.disabled]).toEqual(['Restoring…', true]);
});

it('marks mentions that can no longer be opened, and names the room to which the list is limited', async () => {
  service('listMentions').mockResolvedValue({
    mentions: [{ id: 1, message_id: 1, room_id: 4, room_accessible: false }],
  });
  // Only room 5 is known to the store. The mention is in room 4, to which the user has no access.
  addChat(5);
  await dispatch(loadMentionsView());
  const draw = pageForTest();
  await draw(<MentionsViewContainer />);
  expect(rows()).toEqual([expect.stringContaining("You're no longer in this conversation.")]);
  // The row is still listed but has nothing to click.
  expect(document.querySelector('li [role="button"]')).toBeNull();
  const filter = () => document.querySelector('[title="Filter by conversation"]')?.textContent;
  // A filter for a room that the app doesn't know has no name to show, so the label falls back to
  // "All conversations".
  for (const [roomId, name] of [
    [5, '#room-5'],
    [4, 'All conversations'],
  ] as const) {
    await act(async () => dispatch(chatViewsActions.mentionsFilterChanged(roomId)));
    expect(filter()).toBe(name);
  }
});

// The numbers are the time until the reminder is due, the time that passes, and the expected
// loads. An hour plus five seconds is 3,605,000 milliseconds, so 3,604,000 is one second too
// early. In the last case the reminder and its five seconds have passed, but no timer was set for
// it.
it.each([
  ['is already due, loads the reminders again five seconds later', -60_000, 5000, 1],
  ['is due in an hour, waits until five seconds after that', 3_600_000, 3_604_000, 0],
  ['is too far away for a timer, does not load the reminders again', 2_000_000_000, 2_000_006_000, 0],
])('loads reminders again when the next one is due: if it %s', async (_which, dueIn, passed, readings) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // Read after the fake clock is installed, so that the due time and the timers of the view use
  // the same clock.
  const remindAt = Date.now() + dueIn;
  const read = service('listReminders').mockResolvedValue({ reminders: [] });
  const row = { ...toReminderRow({ id: 1, message: messagePayload() }), remindAt } as ReminderRow;
  // The reminder is put straight into the store, so the counted calls are those made once the view
  // is drawn.
  dispatch(savedActions.remindersLoaded({ rows: [row], hasMore: false }));
  await pageForTest()(<SavedViewContainer />);
  await act(async () => vi.advanceTimersByTime(passed));
  expect(read).toHaveBeenCalledTimes(readings);
});
