// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { createHash } from 'node:crypto';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { store } from '../../foundation/store/store';
import * as analytics from '../../foundation/trackAnalyticsEvent';
import * as toasts from '../../foundation/utils/showToast';
import { configLoaded, meetingSelected, meetingUpserted } from '../aiNotepadSlice';
import { selectIsFileComing, selectMeetingById } from '../notepadSelectors';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { signInToNotes } from '../testing/signInToNotes';
import { aNote } from '../testRecords';
import { fileChecksum } from './fileChecksum';
import { fileMimeType } from './noteFileTypes';
import * as storage from './putToStorage';
import { transcribeTextAsync } from './transcribeTextAsync';
import { createTypedNote } from './typedNotes';
import { unsentFiles } from './unsentFiles';
import { cancelUpload, uploadAudioAsync } from './uploadAudioAsync';
import { submitVoiceNote } from './voiceNotes';

const { dispatch, getState } = store;
const notepad = () => getState().aiNotepad;
const aFile = (name: string, type = '', bytes = 10) => new File([new Uint8Array(bytes)], name, { type });

beforeEach(() => signInToNotes());

it.each([0, 1, 55, 56, 63, 64, 65, 1000, 8 * 1024 * 1024 + 17])('gives the MD5 of a file of %i bytes', async (size) => {
  const bytes = Uint8Array.from({ length: size }, (_, at) => (at * 31 + 7) % 256);
  const file = new Blob([bytes]);
  const slice = (from: number, to: number) => ({ arrayBuffer: async () => bytes.slice(from, to).buffer });
  const expected = createHash('md5').update(bytes).digest('base64');
  expect(await fileChecksum({ size: file.size, slice } as unknown as Blob)).toBe(expected);
});

it.each([
  ['Notes.MD', '', 'text/markdown'],
  ['a.pdf', '', 'application/pdf'],
  ['a.pdf', 'text/plain', 'text/plain'],
  ['a', '', ''],
])('knows the type of %s', (name, type, found) => {
  expect(fileMimeType(aFile(name, type))).toBe(found);
});

describe('an upload', () => {
  it('of a wrong type or size sends nothing', async () => {
    const create = vi.spyOn(service, 'createMeeting');
    await dispatch(uploadAudioAsync(aFile('a.md')));
    expect(notepad().capture.upload).toMatchObject({ phase: 'preflight_rejected', reason: 'format' });
    dispatch(configLoaded({ max_upload_size_mb: 0 }));
    await dispatch(uploadAudioAsync(aFile('a.mp3', 'audio/mpeg')));
    expect(notepad().capture.upload).toMatchObject({ phase: 'preflight_rejected', reason: 'size' });
    expect(create).not.toHaveBeenCalled();
  });

  it.each([
    ['opens its note', () => {}, 5],
    ['takes no other note away that was opened meanwhile', () => dispatch(meetingSelected({ meetingId: 6 })), 6],
  ])('that has ended %s', async (_name, meanwhile, open) => {
    const toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
    vi.spyOn(service, 'createMeeting').mockResolvedValue(aNote(5, { status: 'processing' }));
    vi.spyOn(service, 'uploadAudioInit').mockResolvedValue(undefined);
    vi.spyOn(service, 'uploadAudioDirect').mockImplementation(async () => {
      meanwhile();
      return aNote(5, { status: 'processing' });
    });
    await dispatch(uploadAudioAsync(aFile('a.mp3', 'audio/mpeg')));
    expect(notepad().selectedMeetingId).toBe(open);
    toast.mock.lastCall?.[2]?.action?.onClick();
    expect(notepad().selectedMeetingId).toBe(5);
  });

  it.each([
    ['uploadAudioInit', ['upload_started', 'upload_failed']],
    ['uploadAudioDirect', ['upload_started']],
  ] as const)('that fails at %s tells %o', async (step, told) => {
    const track = vi.spyOn(analytics, 'trackAnalyticsEvent');
    vi.spyOn(service, 'createMeeting').mockResolvedValue(aNote(5));
    vi.spyOn(service, 'uploadAudioInit').mockResolvedValue(undefined);
    vi.spyOn(service, step).mockRejectedValue(new AiNotepadApiError('unknown_error', ''));
    await dispatch(uploadAudioAsync(aFile('a.mp3', 'audio/mpeg')));
    expect(notepad().capture.upload.phase).toBe('failed');
    expect(track.mock.calls.map(([{ event }]) => event)).toEqual(told);
  });

  it('is one for a double click, and when it fails another try brings the file to the same note', async () => {
    const isComing = () => selectIsFileComing(getState(), 5);
    const seen: boolean[] = [];
    vi.spyOn(storage, 'putToStorage').mockImplementation(() => {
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
    complete.mockRejectedValueOnce(new AiNotepadApiError('unknown_error', ''));
    const file = aFile('a.mp3', 'audio/mpeg');
    await Promise.all([dispatch(uploadAudioAsync(file)), dispatch(uploadAudioAsync(file))]);
    expect(notepad().capture.upload.phase).toBe('failed');
    // The server waits for the file. Until it is chosen again this device knows better, also after a restart.
    await signInToNotes();
    dispatch(meetingUpserted(written));
    expect(selectMeetingById(getState(), 5)?.status).toBe('failed');
    const move = vi.spyOn(service, 'moveMeetingToNotebook').mockResolvedValue({ ...written, notebook_id: 2 });
    await dispatch(uploadAudioAsync(file, { occurredAt: '2026-01-01T10:01:00Z', notebookId: 2 }));
    expect([notepad().capture.upload.phase, selectMeetingById(getState(), 5)?.status]).toEqual(['idle', 'processing']);
    expect([create, complete, remove].map(({ mock }) => mock.calls.length)).toEqual([1, 2, 0]);
    expect(move.mock.lastCall?.slice(1)).toEqual([5, 2]);
    expect([seen, isComing()]).toEqual([[true, true], false]);
  });

  it('makes two notes of one file at once when both are wanted, and a note window calls neither of them failed', async () => {
    const create = vi.spyOn(service, 'createMeeting').mockClear();
    for (const id of [5, 6]) create.mockResolvedValueOnce(aNote(id, { status: 'processing' }));
    vi.spyOn(service, 'uploadAudioInit').mockResolvedValue(undefined);
    const arrive: Array<() => void> = [];
    const send = vi.spyOn(service, 'uploadAudioDirect').mockClear();
    send.mockImplementation((_token, id) => new Promise((done) => arrive.push(() => done(aNote(id)))));
    const file = aFile('a.mp3', 'audio/mpeg');
    const uploads = ['One', 'Two'].map((title) => () => dispatch(uploadAudioAsync(file, { title })));
    const running = [];
    for (const [at, upload] of uploads.entries()) {
      running.push(upload());
      await vi.waitFor(() => expect(arrive.length).toBe(at + 1));
    }
    expect(send.mock.calls.map(([, id]) => id)).toEqual([5, 6]);
    expect([unsentFiles.notesOf(file), unsentFiles.cutOff()]).toEqual([[5, 6], []]);
    for (const done of arrive) done();
    await Promise.all(running);
    expect(unsentFiles.notesOf(file)).toEqual([]);
  });

  it.each(['cancelled', 'signed out'])(
    'that is %s while its note is being made ends, in nobody else’s name',
    async (how) => {
      let answer: (note: ReturnType<typeof aNote>) => void = () => {};
      const made = new Promise<ReturnType<typeof aNote>>((resolve) => {
        answer = resolve;
      });
      vi.spyOn(service, 'createMeeting').mockReturnValue(made);
      const remove = vi.spyOn(service, 'deleteMeeting').mockResolvedValue(null);
      remove.mockClear();
      const file = aFile('a.mp3', 'audio/mpeg');
      const upload = dispatch(uploadAudioAsync(file));
      await (how === 'cancelled' ? dispatch(cancelUpload()) : signInToNotes(8));
      answer(aNote(5));
      await upload;
      // Not in the name of whoever has signed in since.
      expect(remove.mock.calls.map(([, id]) => id)).toEqual(how === 'cancelled' ? [5] : []);
      expect(unsentFiles.notesOf(file)).toEqual([]);
      expect(notepad().capture.upload.phase).toBe('idle');
    },
  );
});

it.each([
  [{ status: 503 }, { ok: true, queued: true }],
  [{ status: 400 }, { ok: false, reason: 'network' }],
  [
    { status: 422, fieldErrors: [{ field: 'title', code: 'too_long', message: 'Too long.' }] },
    { ok: false, reason: 'title' },
  ],
])('a typed note after a failure with %o', async (details, result) => {
  vi.spyOn(service, 'createQuickNote').mockRejectedValue(new AiNotepadApiError('unknown_error', '', details));
  expect(await dispatch(createTypedNote('Hello'))).toMatchObject(result);
});

it('makes one note of a pasted transcript, also when the first answer was lost', async () => {
  const create = vi.spyOn(service, 'createMeeting').mockRejectedValueOnce(new AiNotepadApiError('unknown_error', 'x'));
  create.mockResolvedValueOnce(aNote(5));
  await dispatch(transcribeTextAsync('Ada: hi'));
  await dispatch(transcribeTextAsync('Ada: hi'));
  const keys = create.mock.calls.map(([, note]) => note?.idempotencyKey);
  expect([keys.length, new Set(keys).size, typeof keys[0]]).toEqual([2, 1, 'string']);
});

it('makes plain notes of dictated text where the company knows no voice notes', async () => {
  const create = vi.spyOn(service, 'createMeeting').mockResolvedValue(aNote(5));
  dispatch(configLoaded({}));
  expect(await dispatch(submitVoiceNote('Hello'))).toEqual({ ok: true, meetingId: 5 });
  expect(create.mock.lastCall?.[1]).toMatchObject({ source: 'quick_note' });
});
