// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, onTestFinished, vi } from 'vitest';
import { meetingPushed, notesHydrated } from '../aiNotepad/aiNotepadSlice';
import { listMeetings } from '../aiNotepad/service/operations/meetings';
import { aNote } from '../aiNotepad/testRecords';
import { store } from '../foundation/store/store';
import { pageForTest } from '../foundation/testing/pageForTest';
import { useTodayNotes } from './useTodayNotes';

// Only the request for the list is replaced; the module's other exports stay real.
vi.mock(import('../aiNotepad/service/operations/meetings'), async (original) => ({
  ...(await original()),
  listMeetings: vi.fn(),
}));

/**
 * The component copies the titles here on each render, so the test can read the hook's latest
 * result without any markup.
 */
let shown: unknown[] = [];
function Notes() {
  shown = useTodayNotes({ active: true, enabled: true, online: true }).map(({ title }) => title);
  return null;
}

it('Today also shows what the user has written since the list was loaded, but no note that was deleted earlier', async () => {
  // The hook takes this time as that of the server's response. Minus the tolerance of five
  // minutes, only notes edited after 08:25 count as newer than the list.
  vi.setSystemTime('2024-09-06T08:30:00Z');
  onTestFinished(() => void vi.useRealTimers());
  const note = (id: number, title: string, minute: number) =>
    aNote(id, { title, updated_at: `2024-09-06T08:${minute}:00Z` });
  const page = { meetings: [note(1, 'Old title', 10), note(2, 'Other', 11)], nextCursor: null, hasMore: false };
  vi.mocked(listMeetings).mockResolvedValue(page);
  // Edited at 08:12, after both listed notes but before 08:25, so its absence from the list means
  // that it was deleted.
  store.dispatch(notesHydrated({ meetings: [note(4, 'Deleted on another device', 12)] }));
  await pageForTest()(<Notes />);
  expect(shown).toEqual(['Other', 'Old title']);
  for (const meeting of [note(1, 'New title', 31), note(3, 'Quick note', 32)])
    act(() => void store.dispatch(meetingPushed({ meeting, created: false })));
  // The pushed version of note 1 replaces the listed one instead of appearing beside it.
  expect(shown).toEqual(['Quick note', 'New title', 'Other']);
});
