// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import Pusher from 'pusher-js';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MEMORY_HOST, MemoryTenant } from '../../tenant/testing/memoryTenant';
import { authSliceActions } from '../auth/authSlice';
import { bootstrapUnsupported } from '../bootstrap/desktopBootstrapSlice';
import '../chats/lifecycle/ChatsActions';
import { KV } from '../foundation/KV';
import { AppNav } from '../foundation/session/AppNav';
import { endSession } from '../foundation/session/sessionLife';
import { store } from '../foundation/store/store';
import { TarnisRealtimeActions } from '../realtime/TarnisRealtimeActions';
import { bootstrapAiNotepadAsync } from './bootstrapAiNotepadAsync';
import { createBlankNote } from './capture/typedNotes';
import { openNoteLink } from './links/noteLinks';
import { moveMeetingToNotebookAsync } from './notebooks/moveMeetingToNotebookAsync';
import { loadNotebooksAsync } from './notebooks/notebookThunks';
import { selectMeetingById, selectMeetingMembers, selectNotebooks, selectNoteHtml } from './notepadSelectors';
import { openMeeting } from './opening/openMeeting';
import { subscribeMeetingChannelAsync } from './realtime/meetingChannel';
import { aiNotepadService as service } from './service/aiNotepadService';
import { addMeetingMember, loadMeetingMembers, removeMeetingMember } from './sharing/meetingMembers';

const { dispatch, getState } = store;
let tenant: MemoryTenant;
let token: string;

// One in-memory tenant answers both the HTTP requests and the sockets, so the tests run the real
// service and the real Pusher client. A new tenant for each test keeps notes and notebooks apart.
beforeEach(async () => {
  tenant = new MemoryTenant({ rooms: [], delayMs: () => 1 });
  // Must be in place before the bootstrap calls below, as must the socket mock, so that their
  // traffic goes to the tenant.
  vi.stubGlobal('fetch', (address: string, request: RequestInit) => tenant.fetch(address, request));
  vi.spyOn(Pusher.Runtime, 'createWebSocket').mockImplementation(() => tenant.openSocket());
  localStorage.setItem('useAiNotepad', 'true');
  KV.AppConf = undefined;
  AppNav.Set('domain', MEMORY_HOST);
  // The first person, Ann, is the signed-in user. The sharing test uses the second one, Ben, as
  // her colleague.
  const [ann] = [...tenant.company.people.values()];
  token = tenant.company.sessions.open(ann as never).access_token;
  const person = { sessionId: token, currentUserId: (ann as { id: number }).id };
  dispatch(authSliceActions.setCredentials({ ...person, isLoggedIn: true, domain: MEMORY_HOST }));
  dispatch(bootstrapUnsupported());
  dispatch(TarnisRealtimeActions.bootstrap());
  await dispatch(bootstrapAiNotepadAsync());
});

// The store outlives a test, so the connection and the session are ended before the next test
// signs in with a new tenant.
afterEach(() => {
  dispatch(TarnisRealtimeActions.teardown());
  endSession();
  vi.restoreAllMocks();
});

test('moves a note into a notebook, shares it, and shows what a colleague writes in it', async () => {
  expect(getState().aiNotepad.featureEnabled).toBe(true);
  // Calls the service directly, so the store doesn't learn of the note until `openMeeting` loads
  // it.
  const note = await service.createQuickNote(token, { text: 'First words', title: 'Plan' });
  const id = note?.id as number;
  await dispatch(openMeeting(token, id));
  expect(selectNoteHtml(getState(), id)).toContain('First words');

  const notebook = await service.createNotebook(token, { title: 'Team' });
  // The notebook was also created past the store, so the list has to be loaded before the move.
  await dispatch(loadNotebooksAsync());
  expect(await dispatch(moveMeetingToNotebookAsync(id, notebook?.id ?? null))).toBe(true);
  expect(selectMeetingById(getState(), id)?.notebook?.name).toBe('Team');
  // The count is polled because it may be updated only after the move has resolved.
  await vi.waitFor(() => expect(selectNotebooks(getState()).items[0]?.noteCount).toBe(1));

  const ben = [...tenant.company.people.values()][1] as { id: number };
  await dispatch(addMeetingMember(id, { userId: ben.id, role: 'editor' }));
  await dispatch(loadMeetingMembers(id));
  expect(selectMeetingMembers(getState(), id).map(({ name, role }) => `${name} ${role}`)).toContain('Ben editor');

  expect(await dispatch(openNoteLink(id))).toBe(true);
  // Ben gets his own token, and his edit goes straight to the service. His text can therefore
  // reach Ann's store only by way of the tenant.
  const { access_token: bens } = tenant.company.sessions.open(ben as never);
  await service.updateMeetingNotes(bens, id, '<p>First words</p><p>by Ben</p>');
  // Waits longer than the default of one second for the change to arrive.
  await vi.waitFor(() => expect(selectNoteHtml(getState(), id)).toContain('by Ben'), { timeout: 5000 });

  // Ann still receives changes after she has removed Ben from the note.
  await dispatch(subscribeMeetingChannelAsync(id));
  // Publishes again on every attempt, because an event sent before the subscription is active
  // would be lost. Once the status changes, the channel is known to deliver.
  await vi.waitFor(() => {
    const heard = { meeting_id: id, status: 'processing' };
    tenant.company.push.publish(`private-ai-notepad-meeting-${id}`, 'meeting:status', heard);
    expect(selectMeetingById(getState(), id)?.status).toBe('processing');
  });
  await dispatch(removeMeetingMember(id, ben.id));
  // Renames through the service after the removal, so Ann's store can show Plan B only if it still
  // hears from the server.
  await service.renameMeeting(token, id, 'Plan B');
  await vi.waitFor(() => expect(selectMeetingById(getState(), id)?.title).toBe('Plan B'));
  // Removing another member must not close the note for Ann.
  expect(getState().aiNotepad.selectedMeetingId).toBe(id);
});

// The tenant is new and this test creates no notebook, so 999 doesn't exist. The note must still
// be created and selected.
test('a new note is saved even if its notebook has been deleted', async () => {
  await dispatch(createBlankNote({ notebookId: 999 }));
  expect(getState().aiNotepad.selectedMeetingId).toEqual(expect.any(Number));
});
