// @vitest-environment jsdom
import { act } from 'react';
import { expect, it } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { toPinnedItem } from '../../server/chatAdapters/listRows';
import type { PinnedItem } from '../../server/chatAdapters/records';
import { messagePayload } from '../../server/chatAdapters/testRecords';
import { PinnedMessagesPanel } from './PinnedMessagesPanel';
import type { RoomPins } from './pinsSlice';

const nothing = () => {};
/**
 * Builds a panel whose list is ready, with the rows in the order of `ids`. `count` follows the
 * number of rows unless a test passes another value.
 */
const panelOf = (ids: number[], busy: number[] = [], count = ids.length) => {
  const items = ids.map((id) => toPinnedItem(messagePayload({ id, pinned: true })) as PinnedItem);
  const pins: RoomPins = { status: 'ready', items, count, stale: false, error: null, changes: 0 };
  const context = { domain: '', currentUserId: 7, canUnpin: true, onOpenLink: nothing, onOpen: nothing };
  return (
    <PinnedMessagesPanel {...context} pins={pins} busy={busy} onUnpin={nothing} onRetry={nothing} onClose={nothing} />
  );
};

it('keeps the focus in the list when a message is unpinned with the keyboard', async () => {
  const draw = pageForTest();
  await draw(panelOf([3, 2, 1]));
  const buttons = () => [...document.querySelectorAll<HTMLElement>('[data-testid="pin-row-unpin"]')];
  act(() => buttons()[1]?.focus());
  // While message 2 is busy, its row is remembered as place 1. The next line takes the focus away
  // by hand, as a browser does when the focused button is disabled.
  await draw(panelOf([3, 2, 1], [2]));
  (document.activeElement as HTMLElement).blur();
  await draw(panelOf([3, 2, 1]));
  // The remembered place 1 now belongs to the last of two rows, which is message 1, so that row
  // gets the focus.
  await draw(panelOf([3, 1]));
  expect(document.activeElement?.id).toBe('pin-row-open-1');
});

it('does not say that a room has no pinned messages while they are still being loaded', async () => {
  const draw = pageForTest();
  // The status is already 'ready' and the list is empty, so `count` 4 alone must keep the empty
  // text away.
  await draw(panelOf([], [], 4));
  expect(document.querySelector('[data-testid="pins-panel-empty"]')).toBeNull();
  await draw(panelOf([]));
  expect(document.querySelector('[data-testid="pins-panel-empty"]')).not.toBeNull();
});
