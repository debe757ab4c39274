/*
 * Takes in the recording or the text of a note, has it written up, and makes a spoken overview of
 * the result. A large recording comes in two steps: the first creates a blob and remembers it as
 * `expected`, the second moves it to `media` once it has arrived. A recording or text sent
 * directly needs one call. All these ways end in the same helper, which starts the write-up and
 * replies without waiting for it.
 */
import { z } from 'zod';
import { isoTime } from '../company/personPayload';
import { id, nonBlank, text } from '../http/fields';
import { handleOnce } from '../http/handleOnce';
import { refuse } from '../http/refuse';
import { route } from '../http/route';
import { notifyNoteViewers } from '../notepad/noteEvents';
import { notePayload } from '../notepad/notePayload';
import { checkCanEdit, type NoteCall, noteRoute } from '../notepad/noteRoute';
import { nextNotepadId } from '../notepad/notes';
import { readTalk } from '../notepad/readTalk';
import { speak } from '../notepad/speak';
import { writeUpNote } from '../notepad/writeUpNote';
import { blobAddress, makeBlob, storeBlob } from '../recorder/blobs';

/**
 * 500 × 1024 × 1024 bytes. Clients are told this limit when they start an upload.
 */
const MOST_BYTES = 524_288_000;
/**
 * Bound to the beginning only, so that a type with parameters, such as 'text/html; charset=utf-8',
 * matches too.
 */
const REFUSED_TYPES = /^(?:application\/(?:x-msdownload|x-sh)|text\/html)/;

/**
 * The write-up goes on after the reply, so clients get the note in its present state. It is
 * started before the payload is built, so what it changes right away is already included.
 */
const writing = (call: NoteCall) => {
  void writeUpNote(call.company, call.note);
  return { meeting: notePayload(call.company, call.note, call.me) };
};

export const noteUploads = [
  noteRoute(
    'POST /audio/init',
    {
      body: z.strictObject({
        filename: nonBlank,
        content_type: text,
        byte_size: z.number().int().positive(),
        checksum: text.length(24),
      }),
    },
    (call) => {
      checkCanEdit(call);
      const { company, note, body } = call;
      const { filename, byte_size: size, checksum, content_type: type } = body;
      if (REFUSED_TYPES.test(type)) refuse(415, 'unsupported_type', 'The notepad doesn’t take such files.');
      if (size > MOST_BYTES) refuse(413, 'file_too_large', 'This file is too large.');
      return handleOnce(call, () => {
        const blob = makeBlob(company, filename, type, { size, checksum });
        // A note waits for one upload at a time. Starting another replaces the earlier one, whose
        // completion is then refused.
        note.expected = blob;
        // The client has to send these headers with its PUT. Content-MD5 is the digest of 16 bytes
        // in base64, which makes the 24 characters that the rules above ask for.
        const headers = { 'Content-Type': type, 'Content-MD5': checksum };
        const url = blobAddress(company, blob, 'PUT');
        return {
          meeting_id: note.id,
          upload: { signed_blob_id: `blob-${blob.id}`, url, content_type: type, headers, byte_size: size },
          limits: { max_bytes: MOST_BYTES, allowed_types: [] },
        };
      });
    },
  ),

  noteRoute('POST /audio/complete', { body: z.strictObject({ signed_blob_id: nonBlank }) }, (call) => {
    checkCanEdit(call);
    const { note, body } = call;
    const { expected } = note;
    // A repeated completion finds its blob in `media` already. It gets the same kind of answer,
    // but doesn't start a second write-up.
    if (note.media && body.signed_blob_id === `blob-${note.media.id}`) {
      return { meeting: notePayload(call.company, note, call.me) };
    }
    if (!expected?.hasArrived || body.signed_blob_id !== `blob-${expected.id}`) {
      return refuse(422, 'upload_missing', 'The file of this note has not arrived.');
    }
    // Segments of an earlier recording don't belong to the new one, so they are cleared before the
    // write-up starts.
    Object.assign(note, { media: expected, expected: null, segments: [] });
    return writing(call);
  }),

  noteRoute('POST /audio', { body: z.strictObject({ file: z.instanceof(File) }) }, async (call) => {
    checkCanEdit(call);
    const { company, note, body } = call;
    const { name, type } = body.file;
    // The note keeps its earlier recording until the new one is stored.
    note.media = await storeBlob(company, name, type, new Uint8Array(await body.file.arrayBuffer()));
    return writing(call);
  }),

  noteRoute('POST /transcribe_text', { body: z.strictObject({ text: nonBlank }) }, (call) => {
    checkCanEdit(call);
    return handleOnce(call, () => {
      // The fields that readTalk returns overwrite those of the note. The function passed to it
      // draws new ids from the company's counter.
      Object.assign(
        call.note,
        readTalk(call.body.text, () => nextNotepadId(call.company)),
      );
      return writing(call);
    });
  }),

  noteRoute('POST /stop', { body: z.strictObject({}) }, ({ company, me, note }) => notePayload(company, note, me)),

  noteRoute('GET /audio_url', {}, ({ company, note }) =>
    note.media ? { url: blobAddress(company, note.media) } : refuse(404, 'not_found', 'There is no recording.'),
  ),

  noteRoute('POST /audio_overview', { body: z.strictObject({}) }, (call) => {
    const { company, note } = call;
    const { writeUp } = note;
    if (!writeUp?.summary) return refuse(409, 'not_ready', 'This note has not been written up yet.');
    const lines = [`This is about ${note.title ?? 'a meeting'}.`, writeUp.summary, ...writeUp.decisions];
    // The two voices take turns by line. An introduction, a summary and one decision get the
    // voices 0, 1 and 0.
    const sound = speak(
      company,
      'overview.wav',
      lines.map((line, place) => ({ voice: place % 2, text: line })),
    );
    note.overview = { status: 'generating', sound, script: lines.join('\n') };
    // Holds on to the overview of this call, because a later call may put another one into the
    // note while this sound is being made. A failure therefore clears the note's overview only if
    // it is still this one, after which the note has none again.
    const { overview } = note;
    void sound.make?.().then(
      () => {
        overview.status = 'ready';
        notifyNoteViewers(company, note, 'audio_overview:ready', { url: blobAddress(company, sound), duration: 0 });
      },
      () => {
        if (note.overview === overview) note.overview = null;
      },
    );
    return { status: 'generating', meeting_id: note.id };
  }),

  noteRoute('GET /audio_overview', {}, ({ company, note }) => {
    // An overview that is still being generated is reported as not available, with null for its
    // address and script.
    const overview = note.overview?.status === 'ready' ? note.overview : null;
    return {
      available: overview !== null,
      url: overview && blobAddress(company, overview.sound),
      expires_in: overview && 3600,
      script: overview?.script ?? null,
      citations: [],
      meeting_id: note.id,
    };
  }),

  route(
    'POST /api/v1/ai_notepad/captures/token',
    { body: z.strictObject({ meeting_id: id.optional(), scope: z.literal('chat_stream') }) },
    ({ company, body }) => ({
      capture_token: {
        token: `capture-${nextNotepadId(company)}`,
        scope: body.scope,
        meeting_id: body.meeting_id ?? null,
        expires_at: isoTime(company.now() + 300_000),
        expires_in: 300,
      },
    }),
  ),
];
