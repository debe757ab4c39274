// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import * as branding from '../../server/brandingService';
import { meetingRemoved } from '../aiNotepadSlice';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { signInToNotes } from '../testing/signInToNotes';
import { aNote } from '../testRecords';
import { NoteWindowRoot } from './NoteWindowRoot';

const { dispatch } = store;
const page = () => document.body.textContent;

it('a note window shows changes from other windows when it gets the focus, and closes when the note is deleted', async () => {
  vi.stubGlobal('CSS', { escape: String });
  // Closing is mocked so that the page survives and can still be checked after the note is
  // deleted.
  const close = vi.spyOn(window, 'close').mockReturnValue();
  // The status and the lifecycle flag together make the note count as written up. Otherwise the
  // focus would reload only the note itself, and the new summary would not arrive.
  const meeting = aNote(5, { title: ' Trip ', status: 'completed', has_ai_lifecycle: true, notes_html: '' });
  const artifacts = { status: 'ready', summary: 'Old summary', decisions: [], risks: [], themes: [] };
  // The first list comes with the bundle and the second from `listActionItems`, so "Call Ben" can
  // appear only after a refresh.
  const [before, after] = ['Call Ann', 'Call Ben'].map((text) => [{ id: '1', text, title: text }]);
  vi.spyOn(branding, 'getTheme').mockResolvedValue(undefined as never);
  vi.spyOn(service, 'getConfig').mockResolvedValue({ enabled: true } as never);
  vi.spyOn(service, 'getMeeting').mockResolvedValue(meeting);
  vi.spyOn(service, 'getMeetingBundle').mockResolvedValue({ meeting, artifacts, actionItems: before } as never);
  vi.spyOn(service, 'listActionItems').mockResolvedValue(after as never);
  vi.spyOn(service, 'getArtifacts').mockResolvedValue({ ...artifacts, summary: 'New summary' } as never);
  await signInToNotes();
  await pageForTest()(<NoteWindowRoot noteId="5" />);
  await vi.waitFor(() => expect(page()).toContain('Old summary'));
  // The spaces around " Trip " are trimmed for the window title.
  expect([document.title, page()?.includes('Call Ann')]).toEqual(['Trip', true]);

  await act(async () => void dispatchEvent(new Event('focus')));
  await vi.waitFor(() => expect([page()?.includes('New summary'), page()?.includes('Call Ben')]).toEqual([true, true]));

  // Removing the note from the store leaves nothing to show, and that change closes the window.
  await act(async () => void dispatch(meetingRemoved({ meetingId: 5 })));
  expect(close).toHaveBeenCalledOnce();
  // Clearing the session swaps the page for the signed-out message.
  await act(async () => void dispatch(authSliceActions.setCredentials({ sessionId: null, isLoggedIn: false })));
  expect(page()).toContain("You've signed out.");
});
