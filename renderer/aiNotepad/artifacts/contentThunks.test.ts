// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { nextRequestNumber } from '../../foundation/session/ChangeLog';
import { store } from '../../foundation/store/store';
import { editActionItem, findAssignees, toggleActionItemDoneAsync } from '../actionItems/actionItemThunks';
import { loadActionItemsAsync, loadMyActionItemsAsync } from '../actionItems/loadActionItems';
import { refreshActionItems } from '../actionItems/refreshActionItems';
import {
  actionItemsLoaded,
  artifactsReady,
  meetingUpserted,
  myActionItemReceived,
  myActionItemsLoaded,
} from '../aiNotepadSlice';
import { artifactDisplayState } from '../detail/artifactDisplayState';
import type { NotepadActionItem } from '../records/actionItemRecords';
import type { OutlineBlock } from '../records/artifactRecords';
import type { NotepadTranscript } from '../records/transcriptRecords';
import { scheduleOutlineSave } from '../saving/saveOutline';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { signInToNotes } from '../testing/signInToNotes';
import { aNote } from '../testRecords';
import { loadTranscriptAsync, renameTranscriptSpeaker } from '../transcript/transcriptThunks';
import { applyArtifactsAnswer, loadArtifactsAsync } from './loadArtifacts';
import { regenerateAll } from './regenerate';

/**
 * The tests share the app's one store, which is why a sign-in comes before each of them.
 */
const { dispatch, getState } = store;
const notepad = () => getState().aiNotepad;

beforeEach(() => signInToNotes());

describe('loading transcripts and renaming speakers', () => {
  // Builds a page with one line. Just page 1 names the speaker, while the lines of all pages refer
  // to the speaker by the ID 'a'. A `next` of null marks the last page.
  const page = (id: number, next: number | null): NotepadTranscript => ({
    ready: true,
    speakers: id === 1 ? [{ id: 'a', name: 'Ada' }] : [],
    segments: [{ id, t: id, text: `line ${id}`, speaker: 'a' }],
    meta: { has_more: next !== null, next_cursor: next },
  });

  it('loads all pages of a transcript, and finds the speaker names for all of them on the first page', async () => {
    const read = vi
      .spyOn(service, 'getTranscript')
      .mockResolvedValueOnce(page(1, 10))
      .mockResolvedValueOnce(page(2, 20))
      .mockResolvedValueOnce(page(3, null));
    // Two loads of the same transcript at the same time share their requests, so the three pages
    // take three requests and not six.
    await Promise.all([dispatch(loadTranscriptAsync('t', 5)), dispatch(loadTranscriptAsync('t', 5))]);
    expect(read).toHaveBeenCalledTimes(3);
    // The numbers 1 to 3 from the response are stored as text, and the speaker's ID has become an
    // object with the name from page 1.
    expect(notepad().transcriptByMeeting['5']?.segments).toMatchObject([
      { id: '1', t: '1', speaker: { id: 'a', name: 'Ada' } },
      { id: '2' },
      { id: '3', speaker: { name: 'Ada' } },
    ]);
  });

  // The first response moves the cursor to 10. The second gives 10 again although it claims that
  // there is more, so loading has to end after two requests.
  it('stops loading a transcript when the server returns the same cursor again', async () => {
    const read = vi.spyOn(service, 'getTranscript').mockImplementation(async () => page(1, 10));
    await dispatch(loadTranscriptAsync('t', 5));
    expect(read).toHaveBeenCalledTimes(2);
  });

  it("restores a speaker's old name when the server rejects the new one", async () => {
    vi.spyOn(service, 'getTranscript').mockResolvedValue(page(1, null));
    await dispatch(loadTranscriptAsync('t', 5));
    vi.spyOn(service, 'renameTranscriptSpeaker').mockRejectedValue(new Error('no'));
    const speaker = () => notepad().transcriptByMeeting['5']?.segments[0]?.speaker?.name;
    // Not awaited yet, because the next line checks that the new name shows before the server has
    // answered. The spaces around it are removed.
    const renaming = dispatch(renameTranscriptSpeaker(5, 'a', ' Eve '));
    expect(speaker()).toBe('Eve');
    expect(await renaming).toBe(false);
    expect(speaker()).toBe('Ada');
  });
});

describe('loading and changing action items', () => {
  // The second case is the harder one. When the click that unticks the item fails, going back to
  // the state just before it would leave the item ticked, although the server has accepted neither
  // click.
  it.each([[[true]], [[true, false]]])(
    'an open action item is shown as open again after the server has rejected these clicks: %j',
    async (clicks) => {
      dispatch(actionItemsLoaded({ meetingId: 5, items: [{ id: '1', done: false }] }));
      vi.spyOn(service, 'updateActionItem').mockRejectedValue(new Error('no'));
      // The clicks follow one another without waiting, so the second comes while the first is
      // still being sent.
      const toggling = clicks.map((isDone) => dispatch(toggleActionItemDoneAsync(5, '1', isDone)));
      // The last click shows at once, before any response.
      expect(notepad().actionItemsByMeeting['5']?.byId['1']?.done).toBe(clicks.at(-1));
      await Promise.all(toggling);
      expect(notepad().actionItemsByMeeting['5']?.byId['1']?.done).toBe(false);
    },
  );

  it('an action item disappears when the user changes it after somebody else has deleted it', async () => {
    dispatch(actionItemsLoaded({ meetingId: 5, items: [{ id: '1' }, { id: '2' }] }));
    // The server's reply to a change of an item that no longer exists.
    vi.spyOn(service, 'updateActionItem').mockRejectedValue(new AiNotepadApiError('not_found', '', { status: 404 }));
    // The server's current list, without the deleted item. The edit reports `false`, and item 1
    // has to leave the store while item 2 stays.
    vi.spyOn(service, 'listActionItems').mockResolvedValue([{ id: '2' }]);
    expect(await dispatch(editActionItem(5, '1', { title: 'Call' }))).toBe(false);
    expect(notepad().actionItemsByMeeting['5']?.allIds).toEqual(['2']);
  });

  it('a ticked action item stays done when an outdated list arrives before the server has confirmed the click', async () => {
    const items = [{ id: '1', done: false }];
    dispatch(actionItemsLoaded({ meetingId: 5, items }));
    // The outdated list arrives inside the mocked request, which is after the click and before the
    // confirmation. The confirmation doesn't mention `done`, so the tick can't come from there
    // either.
    vi.spyOn(service, 'updateActionItem').mockImplementation(async () => {
      dispatch(actionItemsLoaded({ meetingId: 5, items }));
      return { id: '1' };
    });
    await dispatch(toggleActionItemDoneAsync(5, '1', true));
    expect(notepad().actionItemsByMeeting['5']?.byId['1']?.done).toBe(true);
  });

  it("loads all pages of the user's own action items", async () => {
    const responseOf = (id: number, next: number | null) => ({
      action_items: [{ id: String(id) } as NotepadActionItem],
      meta: { has_more: next !== null, next_cursor: next },
    });
    const read = vi.spyOn(service, 'getMyActionItems');
    // The cursor 50 leads to a second request, and null ends the loading. The items of both pages
    // must be in the store, in the order of the pages.
    read.mockResolvedValueOnce(responseOf(1, 50)).mockResolvedValueOnce(responseOf(2, null));
    await dispatch(loadMyActionItemsAsync('t'));
    expect(notepad().myActionItems.allIds).toEqual(['1', '2']);
  });

  it('loads the action items at most every three seconds, but also after the last of several quick changes', async () => {
    // The fake clock stands still between the three calls, so the second and third certainly fall
    // within the three seconds.
    vi.useFakeTimers();
    const read = vi.spyOn(service, 'listActionItems').mockResolvedValue([]);
    // The first call loads at once. The other two find a recent load and leave it to a timer,
    // which both name alike.
    for (let change = 0; change < 3; change += 1) await dispatch(refreshActionItems(5));
    expect(read).toHaveBeenCalledTimes(1);
    // Ten seconds would be enough for three gaps, so this also shows that the delayed load happens
    // once and doesn't start a series.
    await vi.advanceTimersByTimeAsync(10_000);
    expect(read).toHaveBeenCalledTimes(2);
    vi.useRealTimers();
  });

  it('keeps items that the user has ticked or received while the list of own action items is loading', async () => {
    const items = [{ id: '1', done: false }, { id: '2' }] as NotepadActionItem[];
    dispatch(myActionItemsLoaded({ items }));
    vi.spyOn(service, 'updateActionItem').mockResolvedValue({ id: '1' });
    // The tick and the new item arrive inside the mocked request, so the load has already taken
    // its snapshot of the old list. The response then still has item 1 as open and lacks item 3.
    vi.spyOn(service, 'getMyActionItems').mockImplementation(async () => {
      await dispatch(toggleActionItemDoneAsync(5, '1', true));
      dispatch(myActionItemReceived({ item: { id: '3' } }));
      return { action_items: items, meta: { has_more: false, next_cursor: null } };
    });
    await dispatch(loadMyActionItemsAsync('t'));
    // JavaScript lists keys such as '1' and '2' in ascending order, so this checks the items but
    // not their order in the list.
    expect(Object.values(notepad().myActionItems.byId)).toMatchObject([
      { id: '1', done: true },
      { id: '2' },
      { id: '3' },
    ]);
  });

  it('ignores action items that arrive after the user has signed out', async () => {
    let respond: (items: []) => void = () => {};
    // Keeps the request open until `respond` is called, so that the test can change the user in
    // between.
    vi.spyOn(service, 'listActionItems').mockReturnValue(
      new Promise((resolve) => {
        respond = resolve;
      }),
    );
    // Must not be awaited here, since the request can't finish before `respond` is called below.
    const load = dispatch(loadActionItemsAsync('t', 5));
    // Signs in as another user while the first user's request is still open.
    await signInToNotes(8);
    respond([]);
    await load;
    // Not even an empty list for note 5 may be stored, since the next user would then appear to
    // have loaded it.
    expect(notepad().actionItemsByMeeting).toEqual({});
  });
});

// A response that is missing altogether counts as pending, like one without finished parts. With
// the status "ready", the plain summary text is stored as an object with `content`.
it.each([
  [
    { status: 'pending', parts_ready: ['summary'] },
    { status: 'pending', partsReady: ['summary'] },
  ],
  [{ status: 'pending' }, { status: 'pending' }],
  [undefined, { status: 'pending' }],
  [{ status: 'ready' }, { status: 'ready', summary: { content: 'All' } }],
])('stores the status and the finished parts of an AI note from the response %o', (response, shown) => {
  dispatch(meetingUpserted(aNote(5, { status: 'processing' })));
  const content = { summary: 'All', decisions: [], risks: [], themes: [], error_message: null };
  // The fields of the case come last and so add to the common content. An undefined response stays
  // undefined instead of becoming an object.
  applyArtifactsAnswer(dispatch, 5, response && ({ ...content, ...response } as never), nextRequestNumber());
  expect(notepad().artifactsByMeeting['5']).toMatchObject(shown);
});

// The load itself doesn't reject. The failure can be seen just in the stored status.
it('an AI note that could not be loaded is shown as failed', async () => {
  vi.spyOn(service, 'getArtifacts').mockRejectedValue(new Error('no'));
  await dispatch(loadArtifactsAsync('t', 5));
  expect(notepad().artifactsByMeeting['5']?.status).toBe('failed');
});

it('a finished part of an AI note stays visible when loading the other parts fails', async () => {
  dispatch(meetingUpserted(aNote(5, { status: 'processing' })));
  const content = { summary: 'All', decisions: [], risks: [], themes: [], error_message: null };
  // The summary arrives first, while the rest of the note is still pending. The failed load that
  // follows must not hide it, unlike in the test above, where nothing had arrived yet.
  applyArtifactsAnswer(dispatch, 5, { ...content, status: 'pending', parts_ready: ['summary'] }, nextRequestNumber());
  vi.spyOn(service, 'getArtifacts').mockRejectedValue(new Error('no'));
  await dispatch(loadArtifactsAsync('t', 5));
  const artifacts = notepad().artifactsByMeeting['5'] ?? null;
  const view = { artifacts, meetingStatus: 'processing', partReady: true, onRegenerateArtifact: vi.fn() } as const;
  expect(artifactDisplayState(view)).toBe('shown');
});

it("saves the user's corrections before the AI rewrites the note", async () => {
  const block = (text: string): OutlineBlock => ({ id: 'a', kind: 'heading', text, source: 'ai', anchors: [] });
  const outlineOf = (text: string) => ({ version: 1, blocks: [block(text)] });
  // Records the order of the two requests. Checking that both were sent would not be enough,
  // because a correction saved after the rewrite began could come too late for it.
  const done: string[] = [];
  vi.spyOn(service, 'updateMeetingOutline').mockImplementation(async () => {
    done.push('saved');
    return outlineOf('Mine');
  });
  vi.spyOn(service, 'regenerate').mockImplementation(async () => {
    done.push('asked');
    return undefined;
  });
  vi.spyOn(service, 'getArtifacts').mockResolvedValue(undefined);
  dispatch(
    artifactsReady({ meetingId: 5, summary: null, decisions: [], risks: [], themes: [], outline: outlineOf('Old') }),
  );
  // This just schedules the save. `regenerateAll` has to get it sent without waiting for a later
  // moment.
  dispatch(scheduleOutlineSave(5, [block('Mine')]));
  await dispatch(regenerateAll(5));
  expect(done).toEqual(['saved', 'asked']);
});

it('a second click does not make the AI write the notes twice', async () => {
  const ask = vi.spyOn(service, 'regenerate').mockResolvedValue(undefined);
  vi.spyOn(service, 'getArtifacts').mockResolvedValue(undefined);
  // Both calls start before the first request has been answered, so the second can't depend on the
  // response to notice the first.
  await Promise.all([dispatch(regenerateAll(5)), dispatch(regenerateAll(5))]);
  expect(ask).toHaveBeenCalledOnce();
});

it('a section that the user has deleted appears again when the AI rewrites the note', async () => {
  // The server returns this same outline before and after the rewrite, with an unchanged block ID
  // and version. Neither can therefore tell the app that the section is new.
  const outline = { version: 1, blocks: [{ id: 'a', kind: 'summary', text: 'All', source: 'ai', anchors: [] }] };
  const content = { summary: null, decisions: [], risks: [], themes: [], error_message: null };
  vi.spyOn(service, 'getArtifacts').mockResolvedValue({ ...content, status: 'ready', outline });
  vi.spyOn(service, 'updateMeetingOutline').mockResolvedValue(null);
  vi.spyOn(service, 'regenerate').mockResolvedValue(undefined);
  await dispatch(loadArtifactsAsync('t', 5));
  // An empty list of blocks is how the deletion of the only section is saved. After the rewrite,
  // this deletion must no longer hide the section.
  dispatch(scheduleOutlineSave(5, []));
  await dispatch(regenerateAll(5));
  await dispatch(loadArtifactsAsync('t', 5));
  expect(notepad().artifactsByMeeting['5']?.outline?.blocks).toHaveLength(1);
});

it('users can assign an action item to themselves', async () => {
  const me = { user_id: '7', name: 'Robin Hale' };
  // The store has the user's ID as the number 7, whereas the search result is expected to have it
  // as the text '7'.
  dispatch(authSliceActions.setCurrentUserId({ currentUserId: 7, currentUserName: me.name, currentUserImage: '' }));
  const bob = { user_id: '99', name: 'Bob Robinson' };
  vi.spyOn(service, 'searchShareCandidates').mockResolvedValue([bob]);
  // The search returns one person in both calls. The user is added after the results for "rob",
  // which the user's own name contains, but not for "bob", which it doesn't.
  expect(await dispatch(findAssignees('rob'))).toEqual([bob, me]);
  expect(await dispatch(findAssignees('bob'))).toEqual([bob]);
});
