// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { createHash } from 'node:crypto';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import * as analytics from '../../foundation/trackAnalyticsEvent';
import * as toasts from '../../foundation/utils/showToast';
import { configLoaded, dictationOpened, meetingSelected, meetingsLoaded, meetingUpserted } from '../aiNotepadSlice';
import { selectIsFileUploading, selectMeetingById } from '../notepadSelectors';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { signInToNotes } from '../testing/signInToNotes';
import { aNote } from '../testRecords';
import { fileChecksum } from './fileChecksum';
import { fileMimeType } from './noteFileTypes';
import * as storage from './putToStorage';
import { transcribeTextAsync } from './transcribeTextAsync';
import { createBlankNote, createTypedNote } from './typedNotes';
import { unsentFiles } from './unsentFiles';
import { cancelUpload, uploadAudioAsync } from './uploadAudioAsync';
import { uploadDroppedFiles } from './uploadDroppedFiles';
import { submitVoiceNote } from './voiceNotes';

const { dispatch, getState } = store;
/**
 * Reads the state anew on each call. A stored snapshot would miss what later dispatches change.
 */
const notepad = () => getState().aiNotepad;
/**
 * An empty `type` stands for a file whose type the system doesn't know. The content is all zeros,
 * because these tests depend on the name, type and size.
 */
const aFile = (name: string, type = '', bytes = 10) => new File([new Uint8Array(bytes)], name, { type });

beforeEach(() => signInToNotes());

// MD5 works in blocks of 64 bytes and appends at least 9 bytes: 55 bytes still fit into one block
// (55 + 9 = 64), while 56 need a second one. 63, 64 and 65 lie around the block border. With 0
// bytes the loop in `fileChecksum` never runs, and the last size exceeds one 8 MiB slice by 17
// bytes, so the loop runs twice.
it.each([0, 1, 55, 56, 63, 64, 65, 1000, 8 * 1024 * 1024 + 17])(
  'returns the MD5 of a file with %i bytes',
  async (size) => {
    // Gives 7, 38, 69 and so on, so that bytes read twice or in the wrong order change the
    // checksum.
    const bytes = Uint8Array.from({ length: size }, (_, at) => (at * 31 + 7) % 256);
    const file = new Blob([bytes]);
    // Provides just what `fileChecksum` uses of a slice. `bytes.slice` copies the range, so
    // `.buffer` holds only these bytes; with `subarray` it would be the buffer of the whole file.
    const slice = (from: number, to: number) => ({ arrayBuffer: async () => bytes.slice(from, to).buffer });
    const expected = createHash('md5').update(bytes).digest('base64');
    expect(await fileChecksum({ size: file.size, slice } as unknown as Blob)).toBe(expected);
  },
);

// The rows show the order of the rules: the extension counts in any case of letters, a type
// reported by the system wins over the extension, and WebM video becomes audio. A name without a
// dot is looked up whole, so "a" finds nothing and gives an empty string.
it.each([
  ['Notes.MD', '', 'text/markdown'],
  ['a.pdf', '', 'application/pdf'],
  ['a.pdf', 'text/plain', 'text/plain'],
  ['a.webm', 'video/webm', 'audio/webm'],
  ['a', '', ''],
])('detects the MIME type of %s', (name, type, found) => {
  expect(fileMimeType(aFile(name, type))).toBe(found);
});

describe('creating a note from a file', () => {
  it('uploads nothing when the file is too large or has an unsupported type', async () => {
    const create = vi.spyOn(service, 'createMeeting');
    // No `sourceType` is given here, and a Markdown file is then refused for its format.
    await dispatch(uploadAudioAsync(aFile('a.md')));
    expect(notepad().capture.upload).toMatchObject({ phase: 'preflight_rejected', reason: 'format' });
    // With a limit of 0 MB, even the file of 10 bytes is too large, so the test needs no big file.
    dispatch(configLoaded({ max_upload_size_mb: 0 }));
    await dispatch(uploadAudioAsync(aFile('a.mp3', 'audio/mpeg')));
    expect(notepad().capture.upload).toMatchObject({ phase: 'preflight_rejected', reason: 'size' });
    expect(create).not.toHaveBeenCalled();
  });

  // The last value in each row is the ID of the note that must be selected once the upload has
  // finished.
  it.each([
    ['opens its note', () => {}, 5],
    [
      'keeps another note open that the user has opened meanwhile',
      () => dispatch(meetingSelected({ meetingId: 6 })),
      6,
    ],
  ])('a finished upload %s', async (_name, meanwhile, open) => {
    const toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
    vi.spyOn(service, 'createMeeting').mockResolvedValue(aNote(5, { status: 'processing' }));
    // Without an upload ticket from this call, the file is sent with `uploadAudioDirect` instead
    // of `putToStorage`.
    vi.spyOn(service, 'uploadAudioInit').mockResolvedValue(undefined);
    vi.spyOn(service, 'uploadAudioDirect').mockImplementation(async () => {
      // Runs while the file is being sent, when the note already exists but the upload hasn't
      // finished. This is the time in which a user could open another note.
      meanwhile();
      return aNote(5, { status: 'processing' });
    });
    await dispatch(uploadAudioAsync(aFile('a.mp3', 'audio/mpeg')));
    expect(notepad().selectedMeetingId).toBe(open);
    // If the upload left note 6 open, the button in the toast must still lead to note 5. The
    // optional calls cover the case without such a button, where note 5 is open already.
    toast.mock.lastCall?.[2]?.action?.onClick();
    expect(notepad().selectedMeetingId).toBe(5);
  });

  it.each([
    ['uploadAudioInit', ['upload_started', 'upload_failed']],
    ['uploadAudioDirect', ['upload_started']],
  ] as const)('an upload that fails in %s sends the analytics events %o', async (step, told) => {
    const track = vi.spyOn(analytics, 'trackAnalyticsEvent');
    vi.spyOn(service, 'createMeeting').mockResolvedValue(aNote(5));
    vi.spyOn(service, 'uploadAudioInit').mockResolvedValue(undefined);
    // Must come after the default for `uploadAudioInit`, because in the first row it replaces that
    // default on the same method.
    vi.spyOn(service, step).mockRejectedValue(new AiNotepadApiError('unknown_error', ''));
    await dispatch(uploadAudioAsync(aFile('a.mp3', 'audio/mpeg')));
    expect(notepad().capture.upload.phase).toBe('failed');
    // Compares the whole list, so a surplus event fails the test too. When `uploadAudioDirect`
    // fails, no `upload_failed` is expected from the app.
    expect(track.mock.calls.map(([{ event }]) => event)).toEqual(told);
  });

  it('a double click starts only one upload, and a retry after a failure uses the same note', async () => {
    const isComing = () => selectIsFileUploading(getState(), 5);
    const seen: boolean[] = [];
    vi.spyOn(storage, 'putToStorage').mockImplementation(() => {
      // Records whether note 5 counts as uploading at the moment its file goes to storage. The
      // transfer itself succeeds at once.
      seen.push(isComing());
      return { done: Promise.resolve(), abort() {} };
    });
    const written = aNote(5, { status: 'processing' });
    const create = vi.spyOn(service, 'createMeeting').mockClear().mockResolvedValue(written);
    vi.spyOn(service, 'uploadAudioInit').mockResolvedValue({
      upload: { url: 'https://x', signed_blob_id: 'b' },
    } as never);
    const remove = vi.spyOn(service, 'deleteMeeting').mockClear().mockResolvedValue(null);
    const complete = vi.spyOn(service, 'uploadAudioComplete').mockResolvedValue(written);
    // Applies to the first call only. Later calls get `written` from the line above, so the first
    // attempt fails at its very last step and the retry succeeds.
    complete.mockRejectedValueOnce(new AiNotepadApiError('unknown_error', ''));
    const file = aFile('a.mp3', 'audio/mpeg');
    // Both uploads start before either can finish, like two quick clicks on the same button.
    await Promise.all([dispatch(uploadAudioAsync(file)), dispatch(uploadAudioAsync(file))]);
    expect(notepad().capture.upload.phase).toBe('failed');
    // The upload has failed, but the server reports "processing". After a restart, the note is still shown as failed.
    await signInToNotes();
    dispatch(meetingUpserted(written));
    expect(selectMeetingById(getState(), 5)?.status).toBe('failed');
    const move = vi.spyOn(service, 'moveMeetingToNotebook').mockResolvedValue({ ...written, notebook_id: 2 });
    // The retry names notebook 2, but the note was created without a notebook. As the note is
    // reused, it has to be moved there.
    await dispatch(uploadAudioAsync(file, { occurredAt: '2026-01-01T10:01:00Z', notebookId: 2 }));
    expect([notepad().capture.upload.phase, selectMeetingById(getState(), 5)?.status]).toEqual(['idle', 'processing']);
    // One note for both attempts, two completions (the failed one and the retry) and no deletion.
    // A second upload from the double click would raise these numbers.
    expect([create, complete, remove].map(({ mock }) => mock.calls.length)).toEqual([1, 2, 0]);
    expect(move.mock.lastCall?.slice(1)).toEqual([5, 2]);
    // One transfer for each attempt, both seen as uploading. Afterwards the note no longer counts
    // as uploading.
    expect([seen, isComing()]).toEqual([[true, true], false]);
  });

  it('when several files are dropped, names the one that is too large', async () => {
    const toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
    // Spying again on the same function can return the existing spy, so calls from earlier tests
    // are removed before the calls are compared.
    toast.mockClear();
    dispatch(configLoaded({ max_upload_size_mb: 1 }));
    vi.spyOn(service, 'createMeeting').mockResolvedValue(aNote(5));
    vi.spyOn(service, 'uploadAudioInit').mockResolvedValue(undefined);
    vi.spyOn(service, 'uploadAudioDirect').mockResolvedValue(aNote(5));
    // The first file has 2 MiB and exceeds the limit of 1 MB. The second has 10 bytes and passes.
    const files = [aFile('large.mp3', 'audio/mpeg', 2 ** 21), aFile('a.mp3', 'audio/mpeg')];
    await dispatch(uploadDroppedFiles(files, null));
    expect(toast.mock.calls).toEqual([['large.mp3: File too large — maximum 1 MB.', 'error']]);
  });

  it('when the user signs out, the other dropped files are not uploaded', async () => {
    const toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
    toast.mockClear();
    const create = vi.spyOn(service, 'createMeeting').mockImplementation(async () => {
      // Signs out while the first note is being created, so the loop over the files has two left.
      endSession();
      return aNote(5);
    });
    create.mockClear();
    const files = ['a.mp3', 'b.mp3', 'c.mp3'].map((name) => aFile(name, 'audio/mpeg'));
    await dispatch(uploadDroppedFiles(files, null));
    expect([create.mock.calls.length, toast.mock.calls]).toEqual([1, []]);
  });

  it('the same file can be uploaded twice at once with different titles, and neither upload counts as interrupted', async () => {
    const create = vi.spyOn(service, 'createMeeting').mockClear();
    // The first upload gets note 5 and the second gets note 6.
    for (const id of [5, 6]) create.mockResolvedValueOnce(aNote(id, { status: 'processing' }));
    vi.spyOn(service, 'uploadAudioInit').mockResolvedValue(undefined);
    const arrive: Array<() => void> = [];
    const send = vi.spyOn(service, 'uploadAudioDirect').mockClear();
    // Keeps each transfer open until the test calls its function in `arrive`. This lets the test
    // finish the two uploads one after the other.
    send.mockImplementation((_token, id) => new Promise((done) => arrive.push(() => done(aNote(id)))));
    const file = aFile('a.mp3', 'audio/mpeg');
    // Functions rather than promises, so that an upload starts only when the loop below calls it.
    const uploads = ['One', 'Two'].map((title) => () => dispatch(uploadAudioAsync(file, { title })));
    const running = [];
    for (const [at, upload] of uploads.entries()) {
      running.push(upload());
      // Waits until this upload has reached the sending step before the next one starts. Otherwise
      // it wouldn't be certain which title gets which note.
      await vi.waitFor(() => expect(arrive.length).toBe(at + 1));
    }
    expect(send.mock.calls.map(([, id]) => id)).toEqual([5, 6]);
    // The file belongs to both notes, and neither is reported as cut off while its upload is still
    // running.
    expect([unsentFiles.notesOf(file), unsentFiles.cutOff()]).toEqual([[5, 6], []]);
    vi.spyOn(toasts, 'showToast').mockReturnValue('');
    // A refused file in between must not disturb the uploads that are running.
    await dispatch(uploadAudioAsync(aFile('notes.md')));
    arrive[0]?.();
    await running[0];
    // The end of the first upload must not clear the mark of the second, although both send the
    // same file.
    expect(selectIsFileUploading(getState(), 6)).toBe(true);
    arrive[1]?.();
    await running[1];
    expect(unsentFiles.notesOf(file)).toEqual([]);
  });

  it.each(['cancelled', 'signed out'])(
    'stops an upload if the user has %s before the note was created',
    async (how) => {
      // The empty function only satisfies the type checker. The promise below runs its callback at
      // once and puts the real one here.
      let respond: (note: ReturnType<typeof aNote>) => void = () => {};
      const made = new Promise<ReturnType<typeof aNote>>((resolve) => {
        respond = resolve;
      });
      vi.spyOn(service, 'createMeeting').mockReturnValue(made);
      const remove = vi.spyOn(service, 'deleteMeeting').mockResolvedValue(null);
      remove.mockClear();
      const file = aFile('a.mp3', 'audio/mpeg');
      const upload = dispatch(uploadAudioAsync(file));
      // Happens before `respond`, so the new note arrives when its upload has already been
      // stopped. `signInToNotes(8)` continues as a different user.
      await (how === 'cancelled' ? dispatch(cancelUpload()) : signInToNotes(8));
      respond(aNote(5));
      await upload;
      // After sign-out the note isn't deleted, because the request would be sent as the next user.
      expect(remove.mock.calls.map(([, id]) => id)).toEqual(how === 'cancelled' ? [5] : []);
      // Nothing may remain for this file, or the stopped upload would still be linked to note 5.
      expect(unsentFiles.notesOf(file)).toEqual([]);
      expect(notepad().capture.upload.phase).toBe('idle');
    },
  );
});

// A 503 may pass, so the note is queued and the result is a success. A 400 is reported as a
// failure, and a 422 that names the title field gives the reason `title`, so that the form can
// tell the user what to change.
it.each([
  [{ status: 503 }, { ok: true, queued: true }],
  [{ status: 400 }, { ok: false, reason: 'network' }],
  [
    { status: 422, fieldErrors: [{ field: 'title', code: 'too_long', message: 'Too long.' }] },
    { ok: false, reason: 'title' },
  ],
])('when saving a typed note fails with %o, returns %o', async (details, result) => {
  vi.spyOn(service, 'createQuickNote').mockRejectedValue(new AiNotepadApiError('unknown_error', '', details));
  expect(await dispatch(createTypedNote('Hello'))).toMatchObject(result);
});

it('opens a new note before it is stored, because the user may type at once', async () => {
  vi.spyOn(service, 'createQuickNote').mockResolvedValue(aNote(5));
  // Not awaited, so the next check runs before the service has answered. At that time the note has
  // only its local ID.
  const made = dispatch(createBlankNote());
  expect(notepad().noteEditorFocusFor).toMatch(/^local-/);
  await made;
  expect(notepad().selectedMeetingId).toBe(5);
});

it("does not list a quick note in an open notebook that doesn't contain it", async () => {
  // Notebook 7 is open and empty. The new note is created without this notebook, so it must stay
  // out of the visible list.
  dispatch(meetingsLoaded({ meetings: [], page: 1, hasMore: false, scope: { notebookId: 7 } }));
  vi.spyOn(service, 'createQuickNote').mockResolvedValue(aNote(5));
  await dispatch(createTypedNote('Hello'));
  expect(notepad().meetings.allIds).not.toContain(5);
});

it('creates only one note from a pasted transcript when the user retries after a lost response', async () => {
  // To the app, a lost response looks like a failed request, even if the server has created the
  // note.
  const create = vi.spyOn(service, 'createMeeting').mockRejectedValueOnce(new AiNotepadApiError('unknown_error', 'x'));
  create.mockResolvedValueOnce(aNote(5));
  await dispatch(transcribeTextAsync('Ada: hi'));
  await dispatch(transcribeTextAsync('Ada: hi'));
  const keys = create.mock.calls.map(([, note]) => note?.idempotencyKey);
  // Two requests with one shared key let the server recognise the repetition. The type is checked
  // as well, because two missing keys would also count as one distinct value.
  expect([keys.length, new Set(keys).size, typeof keys[0]]).toEqual([2, 1, 'string']);
});

it.each([
  ['an uploaded file', () => dispatch(uploadAudioAsync(aFile('a.mp3', 'audio/mpeg'), { notebookId: 3 }))],
  [
    'a voice note',
    () => {
      // A voice note takes its notebook from the opened dictation, whereas an uploaded file gets
      // it as an option.
      dispatch(dictationOpened({ notebookId: 3 }));
      return dispatch(submitVoiceNote('Hello'));
    },
  ],
])('updates the number of notes in the notebook after %s', async (_, create) => {
  vi.spyOn(service, 'createMeeting').mockResolvedValue(aNote(5));
  vi.spyOn(service, 'uploadAudioInit').mockResolvedValue(undefined);
  vi.spyOn(service, 'uploadAudioDirect').mockResolvedValue(aNote(5));
  vi.spyOn(service, 'listNotebooks').mockResolvedValue([{ id: 3, title: 'Plans', noteCount: 1 }]);
  await create();
  // The count comes from the notebook list, which may arrive after the note has been created, so
  // the test waits for it.
  await vi.waitFor(() => expect(notepad().notebooks.items[0]?.noteCount).toBe(1));
});

it("creates a plain note from dictated text when the server doesn't support voice notes", async () => {
  const create = vi.spyOn(service, 'createMeeting').mockResolvedValue(aNote(5));
  // This configuration says nothing about voice notes, which counts as no support.
  dispatch(configLoaded({}));
  expect(await dispatch(submitVoiceNote('Hello'))).toEqual({ ok: true, meetingId: 5 });
  expect(create.mock.lastCall?.[1]).toMatchObject({ source: 'quick_note' });
});
