/*
 * Creates, loads, changes and deletes recordings on the server, and transfers what belongs to
 * them, such as media, annotations, captions and watched ranges. Parameters are translated to the
 * server's field names, and answers that are used are checked against a schema in
 * `requestRecorderData`. A new recording goes through `createRecording`, `uploadInit` and
 * `uploadComplete` in that order, since each step needs an ID from an earlier one. Failures reject
 * with a `RecorderApiError`, except in the thumbnail, annotation and watch calls, which log them
 * and resolve to undefined.
 */
import {
  recordingCaptionsSchema,
  recordingListSchema,
  recordingResponseSchema,
  recordingStatusSchema,
  recordingTranscriptSchema,
  recordingUploadInitSchema,
  recordingViewersSchema,
} from '../../server/apiSchemas/recorder';
import { buildQuery } from '../../server/chatService/serviceAnswers';
import type { Id } from '../../server/endpoints/pathParts';
import { recorderV1 } from '../../server/endpoints/recorderV1';
import type { WatchedRange } from '../watchedTime';
import type { Recording, RecordingVisibility } from './recorderRecords';
import { requestRecorderData, sendRecorderCommand, type Token, tryQuietly } from './recorderRequest';

interface RecordingFilter {
  kind?: Recording['kind'];
  q?: string;
  scope?: string;
  /** True to load only the user's own recordings. Ignored when there is a `scope`. */
  mine?: boolean;
  sort?: string;
  cursor?: number | null;
  limit?: number;
}

/**
 * Loads one page of the list. To get the next page, pass the returned `nextCursor` as `cursor`
 * with the same filter. Null means that the server named no further page.
 */
export async function listRecordings(token: Token, filter: RecordingFilter = {}) {
  const { kind, q, scope, mine, sort, cursor, limit } = filter;
  // A cursor or limit of 0 is treated like a missing one and becomes null. `mine` gives way to
  // `scope`: alone it becomes 1, but together with a scope it becomes null.
  const query = buildQuery({
    kind,
    q,
    scope,
    mine: !scope && mine ? 1 : null,
    sort,
    cursor: cursor || null,
    limit: limit || null,
  });
  const path = recorderV1.recordings + query;
  const response = await requestRecorderData('listRecordings', recordingListSchema, token, 'GET', path);
  return { recordings: response.recordings, nextCursor: response.next_cursor ?? null };
}

export async function getRecording(token: Token, id: Id): Promise<Recording> {
  const path = recorderV1.recording(id);
  return (await requestRecorderData('getRecording', recordingResponseSchema, token, 'GET', path)).recording;
}

export interface NewRecording {
  kind: Recording['kind'];
  clientCaptureId: string;
  title?: string;
  capturedAt?: string;
  durationMs?: number;
  width?: number;
  height?: number;
  visibility?: RecordingVisibility;
  metadata?: object;
  idempotencyKey?: string;
}

/** Returns the rounded duration, or undefined when it is unknown. */
const lengthOf = (durationMs?: number) =>
  Number.isFinite(durationMs) && (durationMs as number) > 0 ? Math.round(durationMs as number) : undefined;

export async function createRecording(token: Token, recording: NewRecording) {
  // Empty texts and a width or height of 0 become undefined, so they count as unknown. The
  // duration is rounded to whole milliseconds: 1234.6 becomes 1235, while 0, NaN and negative
  // values become undefined.
  const body = {
    kind: recording.kind,
    client_capture_id: recording.clientCaptureId,
    source: 'desktop',
    title: recording.title || undefined,
    captured_at: recording.capturedAt || undefined,
    duration_ms: lengthOf(recording.durationMs),
    width: recording.width || undefined,
    height: recording.height || undefined,
    visibility: recording.visibility,
    metadata: recording.metadata,
  };
  // To repeat a failed attempt, the caller must pass the same `idempotencyKey` again. Without one,
  // each call gets a new key, by which the server can't recognize the repetition.
  const request = { body, key: recording.idempotencyKey || true } as const;
  const path = recorderV1.recordings;
  const response = await requestRecorderData('createRecording', recordingResponseSchema, token, 'POST', path, request);
  // `existing` is true only when the server says so. The caller can then tell a recording that was
  // already there from one that this call has created.
  return { recording: response.recording, existing: response.existing === true };
}

/** Undefined fields stay unchanged. An empty text deletes the old text. */
export interface RecordingChanges {
  title?: string;
  description?: string;
  visibility?: RecordingVisibility;
  allowDownload?: boolean;
  ctaLabel?: string;
  ctaUrl?: string;
}

export async function updateRecording(token: Token, id: Id, changes: RecordingChanges): Promise<Recording> {
  const { title, description, visibility, allowDownload, ctaLabel, ctaUrl } = changes;
  // The texts go through as they are, unlike in `createRecording`. Turning '' into undefined here
  // would make it impossible to delete a title or description.
  const body = {
    title,
    description,
    visibility,
    allow_download: allowDownload,
    cta_label: ctaLabel,
    cta_url: ctaUrl,
  };
  const path = recorderV1.recording(id);
  return (await requestRecorderData('updateRecording', recordingResponseSchema, token, 'PATCH', path, { body }))
    .recording;
}

/** Moves the recording to the recycle bin. */
export const deleteRecording = (token: Token, id: Id): Promise<void> =>
  sendRecorderCommand('deleteRecording', token, 'DELETE', recorderV1.recording(id));

/**
 * Counterpart of `deleteRecording`: takes the recording out of the recycle bin and returns it as
 * the server now describes it.
 */
export async function restoreRecording(token: Token, id: Id): Promise<Recording> {
  const path = recorderV1.restore(id);
  return (await requestRecorderData('restoreRecording', recordingResponseSchema, token, 'POST', path)).recording;
}

export const getStatus = (token: Token, id: Id) =>
  requestRecorderData('getStatus', recordingStatusSchema, token, 'GET', recorderV1.status(id));

interface MediaFile {
  filename: string;
  contentType: string;
  byteSize: number;
  /** MD5, in Base64. */
  checksum: string;
}

/** Returns the address to which the file must be uploaded. */
export async function uploadInit(token: Token, id: Id, file: MediaFile) {
  const body = {
    filename: file.filename,
    content_type: file.contentType,
    byte_size: file.byteSize,
    checksum: file.checksum,
  };
  // The caller sends the file to `url` with the returned `headers`, then passes `signedBlobId` to
  // `uploadComplete`. Missing headers become {}, and a missing expiry time becomes null.
  const path = recorderV1.mediaInit(id);
  const { upload } = await requestRecorderData('uploadInit', recordingUploadInitSchema, token, 'POST', path, { body });
  return {
    signedBlobId: upload.signed_blob_id,
    url: upload.url,
    headers: upload.headers ?? {},
    expiresAt: upload.expires_at ?? null,
  };
}

/**
 * Last step of an upload. `signedBlobId` must be the one that `uploadInit` returned for this file.
 */
export async function uploadComplete(token: Token, id: Id, signedBlobId: string): Promise<Recording> {
  const request = { body: { signed_blob_id: signedBlobId } };
  const path = recorderV1.mediaComplete(id);
  return (await requestRecorderData('uploadComplete', recordingResponseSchema, token, 'POST', path, request)).recording;
}

/**
 * Sends an additional file as form data. Resolves to the recording from the answer, or to
 * undefined after a failure, which `tryQuietly` logs. A caller that cares about the outcome must
 * check for undefined, because a `catch` would never run for a failed request.
 */
function sendFile(operation: string, token: Token, path: string, file: Blob, name: string) {
  const body = new FormData();
  // A Blob has no name of its own. Without the third argument, the file would be sent under the
  // name "blob".
  body.append('file', file, name);
  return tryQuietly(
    operation,
    async () =>
      (await requestRecorderData(operation, recordingResponseSchema, token, 'POST', path, { body })).recording,
  );
}

export const uploadThumbnail = (token: Token, id: Id, image: Blob, name = 'poster.jpg') =>
  sendFile('uploadThumbnail', token, recorderV1.thumbnail(id), image, name);

/**
 * Nothing here parses `text`, which is merely labelled as JSON, so the caller must pass text that
 * is already serialized.
 */
export function uploadAnnotations(token: Token, id: Id, text: string) {
  const file = new Blob([text], { type: 'application/json' });
  return sendFile('uploadAnnotations', token, recorderV1.annotations(id), file, 'annotations.json');
}

export const getTranscript = (token: Token, id: Id) =>
  requestRecorderData('getTranscript', recordingTranscriptSchema, token, 'GET', recorderV1.transcript(id));

export const getViewers = (token: Token, id: Id) =>
  requestRecorderData('getViewers', recordingViewersSchema, token, 'GET', recorderV1.viewers(id));

export const getCaptions = (token: Token, id: Id, language?: string) => {
  const path = recorderV1.captions(id) + buildQuery({ lang: language });
  return requestRecorderData('getCaptions', recordingCaptionsSchema, token, 'GET', path);
};

/**
 * The promise resolves even when the request fails, so the caller can't tell from it whether the
 * ranges have arrived. A lost report isn't repeated here.
 */
export const reportWatch = (token: Token, id: Id, ranges: readonly WatchedRange[]): Promise<void> =>
  tryQuietly('reportWatch', () =>
    sendRecorderCommand('reportWatch', token, 'POST', recorderV1.watch(id), { body: { ranges } }),
  );
