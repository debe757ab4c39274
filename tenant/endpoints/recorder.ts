/*
 * Keeps the recordings of a company: it lists, creates, edits and deletes them, and takes in their
 * files. A file arrives in three steps: `/media/init` reserves a blob and returns an upload
 * address, the client PUTs the bytes there, and `/media/complete` makes the blob the recording's
 * media and starts processing. Until that last step the blob waits in `recording.expected`, so
 * earlier media stays in place. Thumbnails and annotations skip these steps and come directly as
 * forms.
 */
import { z } from 'zod';
import { localTime } from '../calendar/zonedTime';
import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { checkAddress } from '../files/signedAddress';
import { id, nonBlank, text } from '../http/fields';
import { Reply } from '../http/Reply';
import { streamedBody } from '../http/readBody';
import { refuse } from '../http/refuse';
import { openRoute, route, type SignedInCall } from '../http/route';
import { blobAddress, findBlob, makeBlob, receiveBlob, sendBlob, storeBlob } from '../recorder/blobs';
import { processRecording } from '../recorder/processRecording';
import { recorderConfig } from '../recorder/recorderConfig';
import { recordingPayload, webAddress } from '../recorder/recordingPayload';
import { recordingRoute } from '../recorder/recordingRoute';
import {
  canEdit,
  isListedFor,
  isSharedWith,
  makeRecording,
  preferencesOf,
  type Recording,
  recorderOf,
} from '../recorder/recordings';
import { setVisibility } from '../recorder/shareLinks';

const MEGABYTE = 1_048_576;
/**
 * 2000 × 1,048,576 = 2,097,152,000 bytes. The limit is checked against the size that the client
 * announces, before a blob is made.
 */
const LARGEST_FILE = 2000 * MEGABYTE;
const fileTypes = ['video/webm', 'video/mp4', 'video/quicktime', 'image/png', 'image/jpeg'];

const visibility = z.enum(['private', 'company', 'anyone']);
const filterRules = z.strictObject({
  kind: z.enum(['video', 'screenshot']).optional(),
  q: text.default(''),
  scope: z.enum(['all', 'mine', 'shared', 'deleted']).optional(),
  mine: z.literal('1').optional(),
  sort: z.enum(['newest', 'title']).default('newest'),
  cursor: id.optional(),
  limit: z.coerce.number().int().min(1).max(100).default(30),
});

/**
 * Says who sees a recording in each scope. "mine" and "deleted" have the same test here, because
 * listRecordings separately compares `deletedAt` with the scope.
 */
const scopes: Record<string, (recording: Recording, me: Person) => boolean> = {
  all: isListedFor,
  mine: ({ owner }, me) => owner === me,
  shared: isSharedWith,
  deleted: ({ owner }, me) => owner === me,
};

/**
 * Sorts all recordings, cuts the list after the cursor, and only then filters and takes one page.
 * An explicit `scope` wins over the older-style `mine=1` flag, and without either the scope is
 * "all".
 */
function listRecordings({ company, me, query }: SignedInCall<z.output<typeof filterRules>>) {
  const { kind, q, scope = query.mine ? 'mine' : 'all', sort, cursor, limit } = query;
  const wanted = q.trim().toLowerCase();
  const byTitle = (one: Recording, other: Recording) => one.title.localeCompare(other.title);
  const newestFirst = (one: Recording, other: Recording) => other.createdAt - one.createdAt;
  // The cursor is looked up in this unfiltered list, so it still marks its place if that recording
  // has been deleted meanwhile, as deleting only sets `deletedAt`. For a missing or unknown cursor
  // findIndex gives -1, and adding 1 starts the page at the beginning.
  const sorted = [...recorderOf(company).recordings.values()].sort(sort === 'title' ? byTitle : newestFirst);
  // The cursor is the id of the last recording that was sent. A number of recordings wouldn't work, because the next
  // page would skip a recording after another one was deleted.
  const found = sorted.slice(sorted.findIndex(({ id: each }) => each === cursor) + 1).filter(
    (recording) =>
      // Recordings without an uploaded file are not listed.
      recording.status !== 'created' &&
      (recording.deletedAt !== null) === (scope === 'deleted') &&
      scopes[scope]?.(recording, me) &&
      (!kind || recording.kind === kind) &&
      `${recording.title} ${recording.owner.name}`.toLowerCase().includes(wanted),
  );
  const page = found.slice(0, limit).map((recording) => recordingPayload(company, recording, me));
  // A cursor is sent only if something is left: with a limit of 30, 31 matches give the id of the
  // 30th, while exactly 30 give null.
  return { recordings: page, next_cursor: found.length > limit ? page.at(-1)?.id : null, scope, sort };
}

const responseOf = (company: Company, recording: Recording, me: Person) => ({
  recording: recordingPayload(company, recording, me),
});

const fileForm = z.strictObject({ file: z.instanceof(File) });
/**
 * Reads the whole file into memory and stores it as a finished blob, without the announced size
 * and checksum of the upload steps.
 */
const storeFile = async (company: Company, { file }: z.output<typeof fileForm>) =>
  storeBlob(company, file.name, file.type, new Uint8Array(await file.arrayBuffer()));

export const recorder = [
  route('GET /api/v1/recorder/config', {}, ({ company, me }) =>
    company.seed.apps.recorder
      ? { recorder: recorderConfig(company, me) }
      : refuse(403, 'app_not_enabled', 'Your company doesn’t use the recorder.'),
  ),

  route(
    'PATCH /api/v1/recorder/preferences',
    {
      body: z.strictObject({
        default_visibility: visibility.optional(),
        default_transcribe: z.boolean().optional(),
        notify_first_view: z.boolean().optional(),
      }),
    },
    ({ company, me, body }) => {
      const preferences = preferencesOf(company, me);
      // `??` falls back only on a missing value, so an explicit `false` is stored. The preferences
      // object is changed in place, and recorderConfig then builds the reply from the new state.
      preferences.visibility = body.default_visibility ?? preferences.visibility;
      preferences.transcribe = body.default_transcribe ?? preferences.transcribe;
      preferences.notifyFirstView = body.notify_first_view ?? preferences.notifyFirstView;
      return { preferences: recorderConfig(company, me).preferences };
    },
  ),

  route('GET /api/v1/recorder/recordings', { query: filterRules }, listRecordings),

  route(
    'POST /api/v1/recorder/recordings',
    {
      body: z.strictObject({
        kind: z.enum(['video', 'screenshot']),
        client_capture_id: nonBlank,
        source: z.literal('desktop'),
        title: text.optional(),
        captured_at: z.iso.datetime().optional(),
        duration_ms: z.number().int().positive().optional(),
        width: z.number().positive().optional(),
        height: z.number().positive().optional(),
        visibility: visibility.optional(),
        metadata: z.looseObject({}).optional(),
      }),
    },
    ({ company, me, body }) => {
      // Makes creation repeatable: if a client sends the same capture id again, it gets the
      // existing recording back. Only the caller's own recordings count, and deleted ones don't,
      // so a capture can be created anew after its recording was deleted.
      const earlier = [...recorderOf(company).recordings.values()].find(
        (each) => each.clientCaptureId === body.client_capture_id && each.owner === me && each.deletedAt === null,
      );
      if (earlier) return { ...responseOf(company, earlier, me), existing: true };
      const capturedAt = body.captured_at ?? new Date(company.now()).toISOString();
      const what = body.kind === 'video' ? 'Recording' : 'Screenshot';
      // An empty title is replaced by a generated one as well, because of `||`. The generated
      // title uses the capture time in the owner's time zone. Durations come in milliseconds and
      // are kept in seconds: 1500 becomes 1.5, and a missing one becomes null.
      const recording = makeRecording(company, {
        kind: body.kind,
        title: body.title || `${what} of ${localTime(Date.parse(capturedAt), me.timeZone).replace('T', ', ')}`,
        owner: me,
        clientCaptureId: body.client_capture_id,
        capturedAt,
        seconds: body.duration_ms ? body.duration_ms / 1000 : null,
      });
      // A visibility in the request wins over the person's preference. It is set through
      // setVisibility, as in PATCH, instead of being assigned directly.
      setVisibility(company, recording, body.visibility ?? preferencesOf(company, me).visibility);
      return new Reply(201, { ...responseOf(company, recording, me), existing: false });
    },
  ),

  recordingRoute('GET', {}, ({ company, me, recording }) => {
    // Starts generating the sample video, because the user is about to play it.
    recording.media?.make?.().catch(() => undefined);
    return responseOf(company, recording, me);
  }),

  recordingRoute(
    'PATCH',
    {
      body: z.strictObject({
        title: nonBlank.max(150).optional(),
        description: text.max(5000).optional(),
        visibility: visibility.optional(),
        allow_download: z.boolean().optional(),
        cta_label: text.max(60).optional(),
        cta_url: text.optional(),
      }),
    },
    ({ company, me, recording, body }) => {
      if (!canEdit(recording, me)) refuse(403, 'insufficient_permissions', 'You may watch this recording only.');
      // Missing fields keep their values, while an empty description is stored, since `??` doesn't
      // treat it as missing.
      recording.title = body.title ?? recording.title;
      recording.description = body.description ?? recording.description;
      recording.allowDownload = body.allow_download ?? recording.allowDownload;
      // Label and address are merged one by one, so a client can change the label without sending
      // the address again.
      const { label, url } = recording.callToAction;
      recording.callToAction = { label: body.cta_label ?? label, url: body.cta_url ?? url };
      if (body.visibility) setVisibility(company, recording, body.visibility);
      return responseOf(company, recording, me);
    },
  ),

  recordingRoute('DELETE', {}, ({ company, me, recording }) => {
    if (recording.owner !== me) refuse(403, 'insufficient_permissions', 'Only its owner may delete a recording.');
    // The recording stays in the map and is only marked. That lets the "deleted" scope list it and
    // `/restore` bring it back by clearing the mark.
    recording.deletedAt = company.now();
  }),

  recordingRoute('POST /restore', {}, ({ company, me, recording }) => {
    recording.deletedAt = null;
    return responseOf(company, recording, me);
  }),

  recordingRoute('GET /status', {}, ({ company, recording }) => ({
    recording_id: recording.id,
    status: recording.status,
    error_message: recording.error,
    duration_seconds: recording.seconds,
    web_url: webAddress(company, recording),
  })),

  recordingRoute(
    'POST /media/init',
    {
      body: z.strictObject({
        filename: nonBlank,
        content_type: nonBlank,
        byte_size: z.number().int().positive(),
        checksum: text.length(24),
      }),
    },
    ({ company, recording, body }) => {
      // The checksum goes back to the client as the Content-MD5 header. An MD5 hash has 16 bytes,
      // which take 24 characters in base64, hence the fixed length.
      const { filename, content_type: type, byte_size: size, checksum } = body;
      if (!fileTypes.includes(type)) refuse(415, 'unsupported_media_type', 'The recorder doesn’t take such files.');
      if (size > LARGEST_FILE) refuse(413, 'file_too_large', 'This file is too large.');
      const blob = makeBlob(company, filename, type, { size, checksum });
      // A second init replaces the expected blob, after which `/media/complete` no longer accepts
      // the id of the first one.
      recording.expected = blob;
      return {
        recording_id: recording.id,
        upload: {
          signed_blob_id: `blob-${blob.id}`,
          url: blobAddress(company, blob, 'PUT'),
          headers: { 'Content-Type': type, 'Content-MD5': checksum },
          expires_at: new Date(company.now() + 3_600_000).toISOString(),
        },
        limits: { max_bytes: LARGEST_FILE, allowed_types: fileTypes },
      };
    },
  ),

  recordingRoute(
    'POST /media/complete',
    { body: z.strictObject({ signed_blob_id: nonBlank }) },
    ({ company, me, recording, body }) => {
      const { expected } = recording;
      // Refuses in three cases: nothing was announced, the bytes haven't arrived yet, or the id
      // belongs to another blob. Clearing `expected` below means that repeating the call is
      // refused too.
      if (!expected?.hasArrived || body.signed_blob_id !== `blob-${expected.id}`) {
        return refuse(422, 'upload_missing', 'The file of this recording has not arrived.');
      }
      // A replaced screenshot needs a new thumbnail, unless the client has sent one.
      if (recording.kind === 'screenshot' && recording.poster === recording.media) recording.poster = expected;
      // This has to come after the poster check, which compares the poster with the old media.
      recording.media = expected;
      recording.expected = null;
      // Not awaited, so the client gets its reply without waiting for the processing to end. It
      // can follow the progress through `/status`.
      void processRecording(company, recording);
      return { ...responseOf(company, recording, me), processing: { started: true } };
    },
  ),

  recordingRoute('POST /thumbnail', { body: fileForm }, async ({ company, me, recording, body }) => {
    recording.poster = await storeFile(company, body);
    return responseOf(company, recording, me);
  }),

  recordingRoute('POST /annotations', { body: fileForm }, async ({ company, me, recording, body }) => {
    recording.annotations = await storeFile(company, body);
    return responseOf(company, recording, me);
  }),

  openRoute('PUT /recorder_storage/:blob/:name', { query: z.looseObject({}), body: streamedBody }, async (call) => {
    // Open routes have no signed-in person, so the signed address takes the place of a session. It
    // is checked before the blob is looked up.
    checkAddress(call);
    const blob = findBlob(call.company, call.params.blob);
    // The type must be exactly the one announced in `/media/init`, which is why that reply lists
    // the headers to send.
    if (call.request.headers['content-type'] !== blob.type) refuse(403, 'SignatureDoesNotMatch', 'Another type.');
    // Awaited, so the client learns of success only after the body has been received and can then
    // call `/media/complete`.
    await receiveBlob(blob, call.request);
    return new Reply(200);
  }),

  openRoute('GET /recorder_storage/:blob/:name', { query: z.looseObject({}) }, (call) => {
    checkAddress(call);
    return sendBlob(findBlob(call.company, call.params.blob), call.request);
  }),
];
