// @vitest-environment jsdom
import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { meetingUpserted } from '../aiNotepadSlice';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { aNote } from '../testRecords';
import { ShareMeetingModal } from './ShareMeetingModal';

test('tells nobody that they are alone with a note before that is known', async () => {
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  store.dispatch(meetingUpserted(aNote(5)));
  const read = vi.spyOn(service, 'getMemberRoster').mockRejectedValue(new Error('down'));
  await pageForTest()(<ShareMeetingModal meetingId={5} isOpen onClose={() => {}} />);
  const said = () => document.body.textContent;
  await vi.waitFor(() => expect(said()).toContain("This couldn't be loaded."));
  expect(said()).not.toContain('Only you have access');
  read.mockResolvedValue({ members: [], notebook: null, notebookReaders: null });
  await act(async () =>
    [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Try again')?.click(),
  );
  await vi.waitFor(() => expect(said()).toContain('Only you have access to this note.'));
});
