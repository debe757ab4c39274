// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { MINUTE_MS } from '../../../common/durations';
import { store } from '../../foundation/store/store';
import * as clipboard from '../../foundation/utils/copyToClipboard';
import * as toasts from '../../foundation/utils/showToast';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { transactions } from '../../server/transactions';
import { meetingUpserted, noteDraftChanged, noteEditorOpened, sectionEditOpened } from '../aiNotepadSlice';
import { createBlankNote, createTypedNote } from '../capture/typedNotes';
import { uploadEditorImage } from '../editor/uploadEditorImage';
import { deleteMeetingAsync } from '../list/deleteMeetingAsync';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { reloadOpenNote } from '../realtime/notepadInbox';
import { saveNoteNow } from '../saving/saveNote';
import { saveTypedNotes } from '../saving/startSavingNoteDrafts';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';
import { MemoryNotes } from '../testing/memoryNotes';
import { signInToNotes } from '../testing/signInToNotes';
import { aNote } from '../testRecords';
import { drain, whenDrained } from './drain';
import { offerUnsentNotes } from './offerUnsentNotes';
import { outbox } from './outbox';
import { outboxBackoffMs } from './outboxBackoffMs';
import { classifyFailure } from './replayEntry';

const { dispatch, getState } = store;
const notepad = () => getState().aiNotepad;
const waiting = () => outbox.read(currentNotesUserId(getState()) ?? '');
const setOnline = (isOnline: boolean) => dispatch(navigationSliceActions.setOnlineStatus(isOnline));

let server = new MemoryNotes();
/** Error with which the server responds to changes. Null for its normal response. */
let refusal: object | null = null;

beforeEach(async () => {
  server = new MemoryNotes();
  refusal = null;
  // Builds the replacement for one request method. It passes requests to the memory server as the
  // user ann and throws a response that is not ok. The server variable is looked up at each
  // request, so the current test's server is used.
  const ask =
    (method: string) =>
    async (
      path: string,
      body?: unknown,
      _token?: unknown,
      _cancel?: unknown,
      _raw?: unknown,
      headers?: Record<string, string>,
    ) => {
      // Reading still works during a refusal. The error comes before the server handles the
      // request, so a refused change leaves the notes as they were.
      if (refusal && method !== 'GET') throw refusal;
      const key = headers?.['Idempotency-Key'] ?? null;
      const sent = method === 'POST' || method === 'PATCH' ? (body as Record<string, unknown>) : {};
      // The query is cut off, so /notes?page=2 is handled as /notes.
      const response = server.handle('ann', method, path.replace(/\?.*/, ''), key, sent);
      const data = await response.json();
      if (!response.ok) throw { ...data, status: response.status };
      return data;
    };
  vi.spyOn(transactions, 'getRequest').mockImplementation(ask('GET') as never);
  vi.spyOn(transactions, 'postRequest').mockImplementation(ask('POST') as never);
  vi.spyOn(transactions, 'patchRequest').mockImplementation(ask('PATCH') as never);
  vi.spyOn(transactions, 'deleteRequest').mockImplementation(ask('DELETE') as never);
  // The outbox is read for the signed-in user, so a sign-in must come before the clean-up. Entries
  // of an earlier test could otherwise be sent to this test's server. The second sign-in starts
  // with the emptied outbox.
  await signInToNotes();
  await outbox.remove((await waiting()).map(({ seq }) => seq));
  await signInToNotes();
});

/**
 * Opens a note with the text `before`, types `after` and saves at once. This fills only the
 * client's store: a test that needs the note on the server adds it there itself. Offline, the save
 * leaves an entry in the outbox.
 */
function write(id: number, before: string, after: string) {
  dispatch(meetingUpserted(aNote(id, { notes_html: before })));
  dispatch(noteEditorOpened({ meetingId: id, notes: before }));
  dispatch(noteDraftChanged({ meetingId: id, draft: after }));
  return dispatch(saveNoteNow(id));
}
const editor = (id: number) => notepad().noteEditorByMeeting[String(id)];

describe('text written offline', () => {
  it('saves text written offline in its note if nobody else has changed the note meanwhile', async () => {
    const { id } = server.add('ann', 'Plan', '<p>a</p>');
    setOnline(false);
    await write(id, '<p>a</p>', '<p>a b</p>');
    dispatch(noteDraftChanged({ meetingId: id, draft: '<p>a b c</p>' }));
    await dispatch(saveNoteNow(id));
    expect(editor(id)?.status).toBe('queued');
    setOnline(true);
    await dispatch(drain());
    expect(server.notes.get(id)?.notes_html).toBe('<p>a b c</p>');
    expect(editor(id)).toMatchObject({ status: 'saved', dirty: false });
    expect([...server.notes.keys()]).toEqual([id]);
  });

  it('saves text written offline as a separate note if somebody else has changed the note meanwhile', async () => {
    const note = server.add('ann', 'Plan', '<p>a</p>');
    // Fakes the clock but not the timers, so the test can skip time while waiting and storing go
    // on normally.
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    setOnline(false);
    // The length of the outage counts, even if the user has only typed at its beginning.
    await write(note.id, '<p>a</p>', '<p>a mine</p>');
    // After 15 seconds offline, the conflict leads to a copy. With 9 seconds, the next test
    // expects the text to be merged.
    vi.setSystemTime(Date.now() + 15_000);
    note.notes_html = '<p>theirs</p>';
    setOnline(true);
    await dispatch(drain());
    expect([...server.notes.values()].map(({ title, notes_html: html }) => [title, html])).toEqual([
      ['Plan', '<p>theirs</p>'],
      ['Plan (offline copy)', '<p>a mine</p>'],
    ]);
    // The user's words are in the copy now, so the editor shows the colleague's text and has
    // nothing left to save.
    expect(editor(note.id)).toMatchObject({ draft: '<p>theirs</p>', dirty: false });
  });

  it('saves text in its note if the connection was only lost for seconds, even if somebody else has changed the note', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    const note = server.add('ann', 'Plan', '<p>a</p>');
    setOnline(false);
    await write(note.id, '<p>a</p>', '<p>a</p><p>mine</p>');
    // Both sides start from `a`. The colleague puts a line before it and the user one after it, so
    // a merge can keep both.
    note.notes_html = '<p>theirs</p><p>a</p>';
    vi.setSystemTime(Date.now() + 9000);
    setOnline(true);
    // On a slow network, it can take many seconds until the text is sent.
    vi.setSystemTime(Date.now() + 9000);
    // By now 18 seconds have passed since the typing, more than in the previous test, but the
    // connection was back after 9.
    await dispatch(drain());
    expect([...server.notes.values()].map(({ notes_html: html }) => html)).toEqual([
      '<p>theirs</p><p>a</p><p>mine</p>',
    ]);
  });

  it('saves text in its note if only earlier text was typed offline, and the response to that was lost', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    const note = server.add('ann', 'Plan', '<p>a</p>');
    setOnline(false);
    await write(note.id, '<p>a</p>', '<p>a</p><p>mine one</p>');
    // The first text has waited 20 seconds, long enough for a copy in case of a conflict. That
    // must not carry over to text typed later.
    vi.setSystemTime(Date.now() + 20_000);
    setOnline(true);
    const send = vi.mocked(transactions.patchRequest).getMockImplementation() as typeof transactions.patchRequest;
    // The server stores the text, but the client gets an error, so it cannot know that `mine one`
    // has arrived.
    vi.mocked(transactions.patchRequest).mockImplementationOnce(async (...request) => {
      await send(...request);
      throw new Error('Failed to fetch');
    });
    await dispatch(drain());
    note.notes_html += '<p>theirs</p>';
    // This is typed while online, so it is merged into the note: the new line follows `mine one`,
    // and the colleague's line stays at the end.
    dispatch(noteDraftChanged({ meetingId: note.id, draft: '<p>a</p><p>mine one</p><p>mine two</p>' }));
    await dispatch(saveNoteNow(note.id));
    expect([...server.notes.values()].map(({ notes_html: html }) => html)).toEqual([
      '<p>a</p><p>mine one</p><p>mine two</p><p>theirs</p>',
    ]);
  });
});

it('a note that the user goes on writing stays "saving", instead of waiting until they are online', async () => {
  const { id } = server.add('ann', 'Plan', '<p>a</p>');
  let next: Promise<boolean> | undefined;
  const send = vi.mocked(transactions.patchRequest).getMockImplementation() as typeof transactions.patchRequest;
  // Types and saves again in the middle of the first request. The request goes on only when both
  // entries are in the outbox, so the first save ends while the second one still waits.
  vi.mocked(transactions.patchRequest).mockImplementationOnce(async (...request) => {
    dispatch(noteDraftChanged({ meetingId: id, draft: '<p>a b c</p>' }));
    next = dispatch(saveNoteNow(id));
    await vi.waitFor(async () => expect(await waiting()).toHaveLength(2));
    return send(...request);
  });
  await write(id, '<p>a</p>', '<p>a b</p>');
  expect(editor(id)?.status).toBe('saving');
  await next;
  expect(editor(id)?.status).toBe('saved');
});

it('a line that a colleague deletes stays deleted, even if the user writes on without a break', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const note = server.add('ann', 'List', '<p>List</p>');
  await write(note.id, '<p>List</p>', '<p>List</p><p>Milk</p>');
  const add = (item: string) => {
    vi.setSystemTime(Date.now() + 3500);
    dispatch(noteDraftChanged({ meetingId: note.id, draft: `${editor(note.id)?.draft}<p>${item}</p>` }));
    return dispatch(saveNoteNow(note.id));
  };
  await add('Bread');
  // Removes Milk on the server without telling the client, so the draft that `add` extends next
  // still contains it. The missing line must be taken as a deletion, not as lost text to send
  // again.
  note.notes_html = '<p>List</p><p>Bread</p>';
  await add('Eggs');
  expect(note.notes_html).toBe('<p>List</p><p>Bread</p><p>Eggs</p>');
});

it('a line that the user deletes while requests fail does not return when they write on', async () => {
  const note = server.add('ann', 'List', '<p>List</p>');
  const save = (html: string) => {
    dispatch(noteDraftChanged({ meetingId: note.id, draft: html }));
    return dispatch(saveNoteNow(note.id));
  };
  for (let attempt = 1; attempt <= 2; attempt += 1)
    vi.mocked(transactions.patchRequest).mockRejectedValueOnce(new Error('Failed to fetch'));
  await write(note.id, '<p>List</p>', '<p>List</p><p>Milk</p>');
  await save('<p>List</p><p>Bread</p>');
  // The colleague's version lacks Milk. The client must not take this for an overwritten line and
  // add it again, since the user has removed it.
  note.notes_html = '<p>theirs</p><p>List</p>';
  await dispatch(drain());
  await save('<p>theirs</p><p>List</p><p>Bread</p><p>Eggs</p>');
  expect(note.notes_html).toBe('<p>theirs</p><p>List</p><p>Bread</p><p>Eggs</p>');
});

describe('a line that the user moves or restores', () => {
  const lines = (...texts: string[]) => texts.map((text) => `<p>${text}</p>`).join('');
  let id = 0;
  const save = (...texts: string[]) => {
    vi.setSystemTime(Date.now() + 2500);
    dispatch(noteDraftChanged({ meetingId: id, draft: lines(...texts) }));
    return dispatch(saveNoteNow(id));
  };
  const colleagueAdds = (text: string) => {
    const note = server.notes.get(id);
    if (note) note.notes_html += lines(text);
  };
  beforeEach(async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    id = server.add('ann', 'List', lines('Milk', 'Bread')).id;
    // Deletes Milk before each test. The tests then bring it back, so the client has seen both a
    // deletion and a later addition of the same line, and the later one must win.
    await write(id, lines('Milk', 'Bread'), lines('Bread'));
  });

  it('stays in the note if a request fails afterwards', async () => {
    await save('Bread', 'Milk');
    vi.mocked(transactions.getRequest).mockRejectedValueOnce(new Error('Failed to fetch'));
    await save('Bread', 'Milk', 'Eggs');
    await dispatch(drain());
    await save('Bread', 'Milk', 'Eggs', 'Tea');
    colleagueAdds('theirs');
    // Tea was saved a moment ago and is now replaced by Salt. The result has to drop Tea but keep
    // the restored Milk and the colleague's line, all in one merge.
    await save('Bread', 'Milk', 'Eggs', 'Salt');
    expect(server.notes.get(id)?.notes_html).toBe(lines('Bread', 'Milk', 'Eggs', 'Salt', 'theirs'));
  });

  it('stays in the note if the user then changes another line and undoes this, all while offline', async () => {
    setOnline(false);
    // Bread becomes Breads and then Bread again, so the last text equals the first of the three.
    // What remains of these steps is that Milk is back, now below Bread.
    for (const bread of ['Bread', 'Breads', 'Bread']) await save(bread, 'Milk');
    setOnline(true);
    vi.mocked(transactions.getRequest).mockRejectedValueOnce(new Error('Failed to fetch'));
    // The failed read can end the first attempt, so a second one follows.
    for (let attempt = 1; attempt <= 2; attempt += 1) await dispatch(drain());
    colleagueAdds('theirs');
    await save('Bread', 'Milk', 'Eggs');
    expect(server.notes.get(id)?.notes_html).toBe(lines('Bread', 'Milk', 'Eggs', 'theirs'));
  });

  it('stays in the note if the request with its deletion has failed', async () => {
    await save('Bread', 'Milk');
    vi.mocked(transactions.patchRequest).mockRejectedValueOnce(new Error('Failed to fetch'));
    await save('Bread');
    vi.mocked(transactions.getRequest).mockRejectedValueOnce(new Error('Failed to fetch'));
    // Saves three lists in a row: the restored Milk, then Eggs added, then Tea as well. Despite
    // the failed requests, the last list must arrive complete.
    for (const added of [[], ['Eggs'], ['Eggs', 'Tea']]) await save('Bread', 'Milk', ...added);
    expect(server.notes.get(id)?.notes_html).toBe(lines('Bread', 'Milk', 'Eggs', 'Tea'));
  });

  it('stays visible while its deletion is still being sent', async () => {
    await save('Bread', 'Milk');
    const send = vi.mocked(transactions.patchRequest).getMockImplementation() as typeof transactions.patchRequest;
    const shown: unknown[] = [];
    let restored: Promise<boolean> | undefined;
    // The user restores Milk while the request that deletes it is under way. The request continues
    // only when the restoring save is in the outbox and marked as not sent.
    vi.mocked(transactions.patchRequest).mockImplementationOnce(async (...request) => {
      restored = save('Bread', 'Milk');
      await vi.waitFor(async () => expect((await waiting()).at(-1)?.payload).toMatchObject({ sent: false }));
      // Records the draft at each change of the store from here on. `subscribe` returns the
      // function that ends this, and it runs after the test.
      onTestFinished(store.subscribe(() => shown.push(editor(id)?.draft)));
      return send(...request);
    });
    await save('Bread');
    await restored;
    // A set with this one value means that no update showed the list without Milk, and that there
    // was at least one update.
    expect(new Set(shown)).toEqual(new Set([lines('Bread', 'Milk')]));
  });
});

it('sends text again at once when a push event shows that a colleague has overwritten it', async () => {
  const note = server.add('ann', 'List', '<p>List</p>');
  await write(note.id, '<p>List</p>', '<p>List</p><p>Milk</p>');
  note.notes_html = '<p>List</p><p>Theirs</p>';
  // Loads the note again, as after a push event. The test then waits until the sending that this
  // sets off has finished.
  await dispatch(reloadOpenNote(note.id));
  await whenDrained();
  expect(note.notes_html).toBe('<p>List</p><p>Theirs</p><p>Milk</p>');
});

it('sends text again if a colleague has overwritten it, but gives up if it is removed each time', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const note = server.add('ann', 'Plan', '<p>a</p>');
  await write(note.id, '<p>a</p>', '<p>mine</p>');
  const found: string[] = [];
  for (let check = 1; check <= 8; check += 1) {
    // Notes what the server has before the colleague's version replaces it again. The first value
    // comes from `write`, the next six from sending again. The seventh drain does not bring the
    // text back, so the eighth check finds the old text.
    found.push(note.notes_html);
    note.notes_html = '<p>a</p>';
    vi.setSystemTime(Date.now() + MINUTE_MS);
    await dispatch(drain());
  }
  expect(found).toEqual([...Array(7).fill('<p>mine</p>'), '<p>a</p>']);
  expect([await waiting(), editor(note.id)?.draft]).toEqual([[], '<p>a</p>']);
});

describe('text that the server rejects', () => {
  it('saves text as a separate note if the server rejects it', async () => {
    // The note belongs to ben, but the requests come from ann, so the server refuses the change.
    const { id } = server.add('ben', 'Plan', '<p>a</p>');
    await write(id, '<p>a</p>', '<p>a mine</p>');
    expect(server.notes.get(id)?.notes_html).toBe('<p>a</p>');
    expect([...server.notes.values()].at(-1)).toMatchObject({ owner: 'ann', notes_html: '<p>a mine</p>' });
  });

  it('if the server rejects a text, text that was typed later is still saved in the original note', async () => {
    const { id } = server.add('ann', 'Plan', '<p>a</p>');
    // The later text is stored as a second entry before the first one is refused, so the refusal
    // meets an outbox that already holds text built on the refused words.
    vi.mocked(transactions.patchRequest).mockImplementationOnce(async () => {
      dispatch(noteDraftChanged({ meetingId: id, draft: '<p>a b c</p>' }));
      void dispatch(saveNoteNow(id));
      await vi.waitFor(async () => expect(await waiting()).toHaveLength(2));
      throw { status: 422, error: { code: 'invalid', message: 'No.' } };
    });
    await write(id, '<p>a</p>', '<p>a b</p>');
    // Stores the editor's text at once instead of half a second later.
    dispatch(saveTypedNotes());
    await dispatch(saveNoteNow(id));
    await whenDrained();
    // The later entry only added c to `a b`. Without the refused b, this addition is applied to
    // the server's `a`, which gives `a c`.
    expect(server.notes.get(id)?.notes_html).toBe('<p>a c</p>');
    expect(editor(id)?.draft).toBe('<p>a c</p>');
  });

  it('when rejected text becomes a separate note, that note also contains earlier text that somebody else has overwritten', async () => {
    const note = server.add('ann', 'Plan', '<p>a</p>');
    await write(note.id, '<p>a</p>', '<p>a b</p>');
    // Takes away b, which the server had accepted before. The refused text contains both b and c,
    // and the separate note must keep both.
    note.notes_html = '<p>a</p>';
    vi.mocked(transactions.patchRequest).mockRejectedValueOnce({ status: 422, error: { code: 'invalid' } });
    dispatch(noteDraftChanged({ meetingId: note.id, draft: '<p>a b c</p>' }));
    await dispatch(saveNoteNow(note.id));
    expect([...server.notes.values()].map(({ notes_html: html }) => html)).toEqual(['<p>a</p>', '<p>a b c</p>']);
  });

  it('keeps a note on this device if the server refuses to create it, and still saves other notes', async () => {
    refusal = { status: 422, error: { code: 'invalid', message: 'No.' } };
    await dispatch(createBlankNote());
    expect((await waiting()).map(({ kind }) => kind)).toEqual(['create_note']);
    refusal = null;
    const { id } = server.add('ann', 'Plan', '<p>a</p>');
    // The refused creation is still in the outbox here and must not hold up the entries behind it.
    await write(id, '<p>a</p>', '<p>b</p>');
    expect(server.notes.get(id)?.notes_html).toBe('<p>b</p>');
  });
});

it('offers to copy unsent notes when the company has disabled the notepad', async () => {
  setOnline(false);
  await dispatch(createTypedNote('Buy a tent'));
  // The server gives this note the ID 1. Its text begins with the heading Plan, which differs from
  // the title that the note has in the client, so the copy puts that title above it.
  await write(server.add('ann', 'Plan', '<p>a</p>').id, '<p>a</p>', '<h1>Plan</h1><p>Go in <b>May</b></p>');
  // Both sections belong to the same note. Each must appear in the copy, instead of the later one
  // replacing the other.
  for (const section of ['summary', 'insights'] as const)
    dispatch(sectionEditOpened({ meetingId: 1, section, draft: `My ${section}` }));
  dispatch(saveTypedNotes());
  await vi.waitFor(async () => expect(await waiting()).toHaveLength(4));
  const told = vi.spyOn(toasts, 'showToast').mockReturnValue('');
  const copy = vi.spyOn(clipboard, 'copyTextAndHtmlToClipboard').mockResolvedValue(undefined);
  dispatch(offerUnsentNotes());
  await vi.waitFor(() => expect(told).toHaveBeenCalled());
  // Clicks the action of the message, which is in the third argument.
  told.mock.lastCall?.[2]?.action?.onClick();
  // Blank lines separate the notes in the plain text. The bold word keeps its format in the HTML
  // only.
  expect(copy).toHaveBeenCalledExactlyOnceWith(
    'Buy a tent\n\n## Note 1\n# Plan\nGo in May\n\nMy summary\n\nMy insights',
    expect.stringContaining('<b>May</b>'),
  );
});

it('if the server is down, sends the text again automatically after a while', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { id } = server.add('ann', 'Plan', '<p>a</p>');
  refusal = { status: 503 };
  await write(id, '<p>a</p>', '<p>b</p>');
  expect(server.notes.get(id)?.notes_html).toBe('<p>a</p>');
  refusal = null;
  // One failure means a wait of 2000 ms. Moving the timers by just that starts the next attempt
  // without a call of `drain`.
  await vi.advanceTimersByTimeAsync(outboxBackoffMs(1));
  vi.useRealTimers();
  await vi.waitFor(() => expect(server.notes.get(id)?.notes_html).toBe('<p>b</p>'));
});

it('still sends the text after a long outage, even if another error follows', async () => {
  const { id } = server.add('ann', 'Plan', '<p>a</p>');
  refusal = { status: 503 };
  await write(id, '<p>a</p>', '<p>b</p>');
  // With the attempt in `write`, the text can meet the status 503 up to eight times. These are
  // general failures that say nothing about the text itself, so they must not use up its attempts.
  for (let attempts = 1; attempts < 8; attempts += 1) await dispatch(drain());
  // A 500 is not classified as a general failure. After the long outage, this one error must not
  // be enough to give the text up.
  refusal = { status: 500 };
  await dispatch(drain());
  refusal = null;
  await dispatch(drain());
  expect(server.notes.get(id)?.notes_html).toBe('<p>b</p>');
});

it('creates a note only once, even if the response was lost', async () => {
  const post = vi.mocked(transactions.postRequest);
  const respond = post.getMockImplementation();
  // The server creates the note, but the client gets a network error instead of the response. It
  // has to send the request again without knowing that the note exists.
  post.mockImplementationOnce(async (...request) => {
    await respond?.(...request);
    throw new Error('Failed to fetch');
  });
  const result = await dispatch(createTypedNote('Hello'));
  expect(result).toMatchObject({ ok: true, queued: true });
  await dispatch(drain());
  expect(server.notes.size).toBe(1);
  // The list shows one note under the server's ID, without a second one left under the temporary
  // ID.
  expect(notepad().meetings.allIds.map(String)).toEqual(['1']);
});

it('sends what was typed in a new note while the note was getting its server ID', async () => {
  const { rekey } = outbox;
  vi.spyOn(outbox, 'rekey').mockImplementationOnce(async (userId, from, ...ids) => {
    // Types under the temporary ID at the last moment before the entries move to the server's ID.
    // This text must still be found and sent under the new one.
    dispatch(noteDraftChanged({ meetingId: from, draft: '<p>a</p>' }));
    void dispatch(saveNoteNow(from));
    await rekey(userId, from, ...ids);
  });
  await dispatch(createBlankNote());
  await vi.waitFor(() => expect([...server.notes.values()]).toMatchObject([{ notes_html: '<p>a</p>' }]));
});

it('if an image is pasted while the server is creating the note, uploads it afterwards', async () => {
  const upload = vi.spyOn(aiNotepadService, 'uploadNoteImage').mockResolvedValue('https://x.example/1.png');
  const { createQuickNote } = aiNotepadService;
  vi.spyOn(aiNotepadService, 'createQuickNote').mockImplementationOnce((...request) => {
    // The create request has not gone out yet, so the note still has its temporary ID when the
    // image is pasted. The upload has to wait for the server's ID, which is 1.
    void dispatch(uploadEditorImage(notepad().selectedMeetingId ?? '', new File(['x'], 'a.png')));
    return createQuickNote(...request);
  });
  await dispatch(createBlankNote());
  await vi.waitFor(() => expect(upload).toHaveBeenCalledWith('t', 1, expect.any(File), 'a.png'));
});

it('on a full disk, saves what was typed in a new note while the server was creating it', async () => {
  // Neither method stores anything now, so the typed text has to reach the server without the
  // outbox.
  for (const store of ['add', 'put'] as const) vi.spyOn(outbox, store).mockResolvedValue(null as never);
  // The creation is not awaited, so the typing below happens while it is still going on.
  const made = dispatch(createBlankNote());
  const meetingId = notepad().selectedMeetingId ?? '';
  dispatch(noteEditorOpened({ meetingId, notes: '' }));
  dispatch(noteDraftChanged({ meetingId, draft: '<p>a</p>' }));
  await made;
  expect([...server.notes.values()]).toMatchObject([{ notes_html: '<p>a</p>' }]);
  expect(notepad().selectedMeetingId).toBe(1);
});

describe('deleting a note', () => {
  /** Deletes a note offline after the user has changed its text. */
  async function deletedOffline() {
    const note = server.add('ann', 'Plan', '<p>a</p>');
    // Gives the client the time of the note's last change. A test below leaves it out to check a
    // deletion without it.
    dispatch(meetingUpserted(aNote(note.id, { updated_at: note.updated_at })));
    setOnline(false);
    await write(note.id, '<p>a</p>', '<p>b</p>');
    await dispatch(deleteMeetingAsync(note.id));
    return note;
  }

  it('deletes a new note only after the server has created it', async () => {
    const made = dispatch(createBlankNote());
    await vi.waitFor(() => expect(notepad().selectedMeetingId).not.toBeNull());
    await dispatch(deleteMeetingAsync(notepad().selectedMeetingId ?? '', { quiet: true }));
    await made;
    // Holds both if the note was created and then deleted and if it did not reach the server.
    expect([...server.notes.values()].every(({ deleted_at: deletedAt }) => deletedAt)).toBe(true);
    expect(notepad().meetings.allIds).toEqual([]);
  });

  it('deletes a note even if it is being sent to the server at that moment', async () => {
    setOnline(false);
    await dispatch(createBlankNote());
    setOnline(true);
    const remove = outbox.removeMeetingEntries.bind(outbox);
    // Starts sending just before the outbox drops the note's entries, and goes on when the server
    // has created the note. Removing the entry no longer prevents the creation then, so the
    // deletion must reach the server too.
    vi.spyOn(outbox, 'removeMeetingEntries').mockImplementationOnce(async (...entries) => {
      void dispatch(drain());
      await vi.waitFor(() => expect(server.notes.size).toBe(1));
      return remove(...entries);
    });
    await dispatch(deleteMeetingAsync(notepad().selectedMeetingId ?? '', { quiet: true }));
    expect([...server.notes.values()].every(({ deleted_at: deletedAt }) => deletedAt)).toBe(true);
    expect(notepad().meetings.allIds).toEqual([]);
  });

  it.each([
    ['', false],
    [', even if the first request fails', true],
  ])('saves the latest text before deleting a note, in case somebody restores the note%s', async (_name, isFailing) => {
    const { id } = server.add('ann', 'Plan', '<p>a</p>');
    dispatch(meetingUpserted(aNote(id, { notes_html: '<p>a</p>' })));
    dispatch(noteEditorOpened({ meetingId: id, notes: '<p>a</p>' }));
    dispatch(noteDraftChanged({ meetingId: id, draft: '<p>a b</p>' }));
    if (isFailing)
      vi.mocked(transactions.patchRequest).mockRejectedValueOnce(new AiNotepadApiError('', '', { status: 503 }));
    await dispatch(deleteMeetingAsync(id));
    expect([...server.notes.values()]).toMatchObject([{ notes_html: '<p>a b</p>', deleted_at: expect.any(String) }]);
    await vi.waitFor(async () => expect(await waiting()).toEqual([]));
  });

  it('does not wait until the user stops typing in another note', async () => {
    const [{ id }, other] = [server.add('ann', 'Plan', '<p>a</p>'), server.add('ann', 'Call', '<p>b</p>')];
    await write(other.id, '<p>b</p>', '<p>b 0</p>');
    dispatch(meetingUpserted(aNote(id, { notes_html: '<p>a</p>' })));
    dispatch(noteEditorOpened({ meetingId: id, notes: '<p>a</p>' }));
    dispatch(noteDraftChanged({ meetingId: id, draft: '<p>a b</p>' }));
    const send = vi.mocked(transactions.patchRequest).getMockImplementation() as typeof transactions.patchRequest;
    let typed = 0;
    // Each of the first requests brings another change in the other note, so the outbox stays busy
    // for a while. The limit of ten lets the test end, and the 20 ms make each request last.
    vi.mocked(transactions.patchRequest).mockImplementation(async (...request) => {
      typed += 1;
      dispatch(noteDraftChanged({ meetingId: other.id, draft: `<p>b ${typed}</p>` }));
      if (typed < 10) void dispatch(saveNoteNow(other.id));
      await new Promise((resolve) => setTimeout(resolve, 20));
      return send(...request);
    });
    await dispatch(deleteMeetingAsync(id));
    // Waiting for an empty outbox would have taken about ten requests.
    expect(typed).toBeLessThan(5);
  });

  it('when the user undoes a deletion, also restores the last words, which the server had not accepted before', async () => {
    const told = vi.spyOn(toasts, 'showToast').mockReturnValue('');
    const note = server.add('ann', 'Plan', '<p>a</p>');
    const down = new AiNotepadApiError('', '', { status: 503 });
    // Two failures are needed: one for the save in `write` and one for the attempt before the
    // deletion.
    vi.mocked(transactions.patchRequest).mockRejectedValueOnce(down).mockRejectedValueOnce(down);
    await write(note.id, '<p>a</p>', '<p>a b</p>');
    await dispatch(deleteMeetingAsync(note.id));
    expect(note).toMatchObject({ notes_html: '<p>a</p>', deleted_at: expect.any(String) });
    await vi.waitFor(async () => expect(await waiting()).toEqual([]));
    // Restoring only clears the mark of deletion and leaves the text `a` on the server. The words
    // `a b` must therefore come from the client, although its outbox is already empty.
    vi.spyOn(aiNotepadService, 'restoreMeeting').mockImplementation(async () => {
      note.deleted_at = null;
    });
    told.mock.lastCall?.[2]?.action?.onClick();
    await vi.waitFor(() => expect(note).toMatchObject({ notes_html: '<p>a b</p>', deleted_at: null }));
    expect(server.notes.size).toBe(1);
  });

  it('deletes a note only after its text was sent, because the text would otherwise become a separate note', async () => {
    const { id } = server.add('ann', 'Plan', '<p>a</p>');
    setOnline(false);
    await write(id, '<p>a</p>', '<p>b</p>');
    setOnline(true);
    const send = vi.mocked(transactions.patchRequest).getMockImplementation() as typeof transactions.patchRequest;
    // Holds the request for 50 ms, so the deletion starts while the text is still being sent.
    vi.mocked(transactions.patchRequest).mockImplementationOnce(async (...request) => {
      await new Promise((resolve) => setTimeout(resolve, 50));
      return send(...request);
    });
    void dispatch(drain());
    await dispatch(deleteMeetingAsync(id));
    expect([...server.notes.values()]).toMatchObject([{ notes_html: '<p>b</p>', deleted_at: expect.any(String) }]);
  });

  it('deleting a note offline discards its unsent changes', async () => {
    const { id } = await deletedOffline();
    // The deletion has taken the place of the unsent save, so the server's text stays `a` below.
    expect((await waiting()).map(({ kind }) => kind)).toEqual(['delete']);
    setOnline(true);
    await dispatch(drain());
    expect(server.notes.get(id)).toMatchObject({ notes_html: '<p>a</p>', deleted_at: expect.any(String) });
  });

  it('if others have changed a note that the user has deleted offline, keeps the note and asks whether to delete it anyway', async () => {
    const told = vi.spyOn(toasts, 'showToast').mockReturnValue('');
    const note = await deletedOffline();
    server.handle('ann', 'PATCH', `/ai_notepad/meetings/${note.id}/notes`, null, { notes_html: '<p>theirs</p>' });
    setOnline(true);
    await dispatch(drain());
    // The note is kept and is back in the list. The deletion has left the outbox, so it is not
    // tried again without the user's answer.
    expect([note.deleted_at, notepad().meetings.allIds, await waiting()]).toEqual([null, [note.id], []]);
    const [words, , options] = told.mock.lastCall ?? [];
    expect(words).toMatch(/“Plan” was changed/);
    options?.action?.onClick();
    await vi.waitFor(() => expect(note.deleted_at).toEqual(expect.any(String)));
  });

  it('deletes a note offline even if the time of its last change is unknown', async () => {
    const note = server.add('ann', 'Plan', '<p>a</p>');
    dispatch(meetingUpserted(aNote(note.id)));
    setOnline(false);
    await dispatch(deleteMeetingAsync(note.id));
    // The payload is null if no time of a last change is known. The deletion must still be carried
    // out.
    expect(await waiting()).toMatchObject([{ kind: 'delete', payload: null }]);
    setOnline(true);
    await dispatch(drain());
    expect(note.deleted_at).toEqual(expect.any(String));
  });

  it('does not ask again about a note that was deleted offline if only the user has changed it', async () => {
    const note = server.add('ann', 'Plan', '<p>a</p>');
    dispatch(meetingUpserted(aNote(note.id, { updated_at: note.updated_at })));
    // The user's own save changes the note after the store got its time. If the deletion still
    // went by the old time, this would look like somebody else's change.
    await write(note.id, '<p>a</p>', '<p>b</p>');
    setOnline(false);
    await dispatch(deleteMeetingAsync(note.id));
    setOnline(true);
    await dispatch(drain());
    expect(note).toMatchObject({ notes_html: '<p>b</p>', deleted_at: expect.any(String) });
  });

  it('does not ask the next user whether to delete a note that the previous user has deleted offline', async () => {
    const told = vi.spyOn(toasts, 'showToast').mockReturnValue('');
    const note = await deletedOffline();
    server.handle('ann', 'PATCH', `/ai_notepad/meetings/${note.id}/notes`, null, { notes_html: '<p>theirs</p>' });
    const read = vi.mocked(transactions.getRequest).getMockImplementation() as typeof transactions.getRequest;
    let respond = () => {};
    // Holds the next read until `respond` is called, so another user can sign in while it is open.
    vi.mocked(transactions.getRequest).mockImplementationOnce(async (...request) => {
      await new Promise<void>((resolve) => {
        respond = resolve;
      });
      return read(...request);
    });
    // Forgets the earlier calls but keeps the prepared answer, so the wait below ends with a read
    // that starts from here on.
    vi.mocked(transactions.getRequest).mockClear();
    told.mockClear();
    setOnline(true);
    const drained = dispatch(drain());
    await vi.waitFor(() => expect(transactions.getRequest).toHaveBeenCalled());
    await signInToNotes(8);
    respond();
    await drained;
    // The late response belongs to the first user, so it must neither show a question nor put the
    // note into the new user's list.
    expect([told.mock.calls, notepad().meetings.allIds]).toEqual([[], []]);
    await signInToNotes();
    expect((await waiting()).map(({ kind }) => kind)).toEqual(['delete']);
  });
});

type FailureDetails = { code?: string; status?: number; retryAfterMs?: number };
// The status alone does not decide: a 403 is refused, but with the code app_not_enabled it is
// tried again later. An error without a status, as after a lost connection, counts as a general
// failure, while a 500 does not.
it.each<[FailureDetails, object]>([
  [{ status: 404 }, { kind: 'refused' }],
  [{ status: 422 }, { kind: 'refused' }],
  [{ status: 409 }, { kind: 'rekey' }],
  [{ status: 500 }, { kind: 'later', isGeneral: false }],
  [{ status: 503 }, { kind: 'later', isGeneral: true }],
  [
    { status: 429, retryAfterMs: 120_000 },
    { kind: 'later', isGeneral: true, retryAfterMs: 120_000 },
  ],
  [{}, { kind: 'later', isGeneral: true }],
  [{ status: 403 }, { kind: 'refused' }],
  [
    { status: 403, code: 'app_not_enabled' },
    { kind: 'later', isGeneral: true },
  ],
])(
  'decides whether to send a change again after the error %o',
  ({ code = 'unknown_error', ...details }: FailureDetails, meaning) => {
    expect(classifyFailure(new AiNotepadApiError(code, '', details))).toMatchObject(meaning);
  },
);

it('doubles the waiting time before the next attempt after each failure, up to a limit', () => {
  // From the first failure on, the time is 2000 ms, doubled for each further one: three failures
  // give 2000 × 2 × 2 = 8000. The eighth reaches the limit of 256,000, so 20 failures give the
  // same.
  expect([0, 1, 2, 3, 8, 20].map(outboxBackoffMs)).toEqual([0, 2000, 4000, 8000, 256_000, 256_000]);
});

it('when a note window closes, the main window shows the summary that the user was editing there', async () => {
  let close = () => {};
  const closing = new Promise<void>((resolve) => {
    close = resolve;
  });
  let held = [{ name: 'notepad-window-other' }];
  // Grants a lock only after the other window has closed, as the browser does while another window
  // holds it.
  const request = (_name: string, use: () => Promise<void>) => closing.then(use);
  vi.stubGlobal('navigator', { onLine: true, locks: { request, query: async () => ({ held }) } });
  await signInToNotes();
  // The draft was made in the window `other`, whose lock is held above, so the main window has to
  // wait for that window to close.
  await outbox.add({
    kind: 'section_draft',
    payload: { section: 'summary', draft: 'Old. New.', base: 'Old.' },
    madeIn: 'other',
    userId: currentNotesUserId(getState()) ?? '',
    meetingId: 5,
    idempotencyKey: 'draft',
    queuedAt: 0,
    attempts: 0,
    lastAttemptAt: null,
  });
  // The lock must be gone from the query before the waiting request is granted, or the other
  // window could still seem open.
  held = [];
  close();
  await vi.waitFor(() => expect(notepad().sectionEditByKey['5:summary']?.draft).toBe('Old. New.'));
});
