// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { authSliceActions } from '../../../auth/authSlice';
import { channelsActions } from '../../../channels/channelsSlice';
import '../../lifecycle/ChatsActions';
import { endSession } from '../../../foundation/session/sessionLife';
import { store } from '../../../foundation/store/store';
import { pageForTest } from '../../../foundation/testing/pageForTest';
import { toChannelRow } from '../../../server/chatAdapters/channelRows';
import type { ChannelRow } from '../../../server/chatAdapters/records';
import { chatPayload } from '../../../server/chatAdapters/testRecords';
import { chatService } from '../../../server/chatService/chatService';
import { BrowseChannelsContainer } from './BrowseChannelsContainer';

// The test environment lacks `scrollIntoView`. As in Chromium, this one returns a promise, which a React effect must
// not return.
Element.prototype.scrollIntoView = () => Promise.resolve() as never;

/**
 * Builds a channel that the user hasn't joined, named "c1" for id 1. `members` are not people but
 * fields of the row, which replace the converted ones.
 */
const row = (id: number, members: object) =>
  ({
    ...toChannelRow(chatPayload({ id, name: `c${id}`, room_type: 'channel', joined: false })),
    ...members,
  }) as ChannelRow;
/**
 * Looks only inside list items, which leaves out the tabs and the pager.
 */
const buttons = () => [...document.querySelectorAll('li button')].map(({ textContent }) => textContent);

// All tests share one store, so each begins by clearing it. Signing in and opening the view come
// last, so that the clearing can't undo them.
beforeEach(() => {
  endSession();
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true, domain: 'a' }));
  store.dispatch(channelsActions.browseOpened());
});

test('searches for channels once when the user stops typing, and requests the first page of the results', async () => {
  const list = vi.spyOn(chatService, 'listChannels').mockResolvedValue({ channels: [] } as never);
  // Starts on page 3, so that the expected page 1 proves the reset.
  store.dispatch(channelsActions.browseQueryChanged({ page: 3 }));
  await pageForTest()(<BrowseChannelsContainer />);
  // Only now, so that the page mounts with real timers.
  vi.useFakeTimers();
  const field = document.querySelector('input') as HTMLInputElement;
  for (const text of ['r', 're', 'rel ']) {
    await act(async () => {
      // React remembers the value that was set through the field's own property, and ignores an
      // input event that brings no other value. The setter of the prototype bypasses this memory.
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, text);
      field.dispatchEvent(new Event('input', { bubbles: true }));
      // Less than the typing pause. After three texts, 600 ms have passed without a request, so
      // each text must have restarted the pause.
      vi.advanceTimersByTime(200);
    });
  }
  expect(list).not.toHaveBeenCalled();
  // Now 300 ms have passed since the last text, which completes the pause.
  await act(async () => vi.advanceTimersByTime(100));
  vi.useRealTimers();
  // The array has one item, so a second request would fail the test too. The space of "rel " must
  // be gone.
  expect(list.mock.calls.map(([, query]) => query)).toMatchObject([{ q: 'rel', page: 1 }]);
});

test('the user can type a search right after opening the view, which replaces the last search', async () => {
  vi.spyOn(chatService, 'listChannels').mockResolvedValue({ channels: [] } as never);
  // Must precede rendering, because the container reads the last search only on mount.
  store.dispatch(channelsActions.browseQueryChanged({ q: 'running' }));
  await pageForTest()(<BrowseChannelsContainer />);
  const press = (key: string) =>
    act(async () => document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true })));
  // A modifier key alone types nothing, so the focus must stay on the heading.
  await press('Shift');
  expect(document.activeElement?.textContent).toBe('Browse channels');
  await press('R');
  const field = document.querySelector('input') as HTMLInputElement;
  expect(document.activeElement).toBe(field);
  // The simulated key press inserts no letter. The test checks instead that all of the old text is
  // selected, which a real letter would then replace.
  expect(field.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0)).toBe('running');
});

test('after a click on "Join", the user can type the next search while the channel is still being joined', async () => {
  const counts = { all: 1, mine: 0, archived: 0 };
  store.dispatch(channelsActions.browseLoaded({ rows: [row(1, {})], counts, page: 1, perPage: 30, hasMore: false }));
  await pageForTest()(<BrowseChannelsContainer />);
  document.querySelector<HTMLElement>('li button')?.focus();
  const press = (key: string) =>
    act(async () => document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true })));
  // A space presses the focused button, so it must not start a search as a letter does.
  await press(' ');
  expect(document.activeElement?.textContent).toBe('Join');
  // While the user joins, a disabled button would lose the focus, and with it the letters that they type.
  await act(async () => void store.dispatch(channelsActions.joinStarted(1)));
  // `:disabled` matches only the real attribute, not `data-disabled` or `aria-disabled`, which the
  // button has while joining.
  expect(document.activeElement?.matches(':disabled')).toBe(false);
  await press('c');
  expect(document.activeElement).toBe(document.querySelector('input'));
});

test('offers to join only those channels that the user is allowed to join', async () => {
  // Rows 2 to 4 each break just one condition for joining, so each condition is tested by itself.
  const rows = [
    row(1, {}),
    row(2, { isPublic: false }),
    row(3, { archived: true }),
    row(4, { joinRestriction: 'Staff only.' }),
    row(5, { joined: true }),
  ];
  const counts = { all: 95, mine: 0, archived: 0 };
  store.dispatch(channelsActions.browseLoaded({ rows, counts, page: 1, perPage: 30, hasMore: false }));
  await pageForTest()(<BrowseChannelsContainer />);
  // Only row 1 gets the button. Row 5 shows the mark of a member, which is no button.
  expect(buttons()).toEqual(['Join']);
  // Only row 5 can be opened, as its user is a member.
  expect(document.querySelectorAll('[data-view-row]')).toHaveLength(1);
  // The range ends at the 5 rows that were loaded, not at the 30 of a full page, and the total is
  // the count of the tab.
  expect(document.body.textContent).toContain('Showing 1–5 of 95');
});
