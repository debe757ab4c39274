// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { outboxDrainFinished } from '../aiNotepad/aiNotepadSlice';
import type { NotepadListPage } from '../aiNotepad/records/meetingRecords';
import { listMeetings } from '../aiNotepad/service/operations/meetings';
import { aNote } from '../aiNotepad/testRecords';
import { store } from '../foundation/store/store';
import { pageForTest } from '../foundation/testing/pageForTest';
import { useTodayNotes } from './useTodayNotes';

vi.mock(import('../aiNotepad/service/operations/meetings'), async (original) => ({
  ...(await original()),
  listMeetings: vi.fn(),
}));

let shown: unknown[] = [];
function Notes() {
  shown = useTodayNotes({ active: true, enabled: true, online: true }).map(({ title }) => title);
  return null;
}

it('Today shows the new title of a note that is still being saved when the user opens Today', async () => {
  const respond = (title: string) => async () => ({ meetings: [aNote(1, { title })] }) as unknown as NotepadListPage;
  vi.mocked(listMeetings).mockImplementationOnce(respond('Old title')).mockImplementationOnce(respond('New title'));
  await pageForTest()(<Notes />);
  expect(shown).toEqual(['Old title']);
  await act(async () => void store.dispatch(outboxDrainFinished({ ok: true })));
  expect(shown).toEqual(['New title']);
});
