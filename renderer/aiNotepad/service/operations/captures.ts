/*
 * Stops recordings, passes audio or text to the server, and asks the AI to redo its results. Audio
 * takes one of two ways: `uploadAudioDirect` sends the file itself, or `uploadAudioInit` gets a
 * ticket, the file is uploaded elsewhere, and `uploadAudioComplete` reports it. Most requests use
 * `write`, which sends them once, so after a lost response the caller decides whether to try
 * again. Invalid targets and templates are refused before anything is sent.
 */
import { isRecord } from '../../../../common/isRecord';
import { log } from '../../../foundation/log/log';
import { aiNotepadV1 } from '../../../server/endpoints/aiNotepadV1';
import type { Id } from '../../../server/endpoints/pathParts';
import { NotepadMeeting } from '../../records/meetingRecords';
import {
  type AudioUploadFile,
  AudioUploadTicket,
  CaptureToken,
  type RegenerateTarget,
  regenerateResponse,
  reshapeResponse,
} from '../../records/transferRecords';
import { AiNotepadApiError } from '../AiNotepadApiError';
import {
  idempotencyHeaders,
  operation,
  type Repeatable,
  rawOperation,
  type Token,
  write,
  writeUntilKnown,
} from '../notepadRequest';
import { parseMeetingAnswer, validateAnswer } from '../validateAnswer';

/** Rejects with the original error, not with an `AiNotepadApiError`. */
export const stopCapture = rawOperation('stopCapture', async (token: Token, id: Id) =>
  validateAnswer(NotepadMeeting, await write(token, 'POST', aiNotepadV1.stop(id)), 'stopCapture'),
);

/**
 * Without `id`, `meeting_id` is undefined and isn't sent, so the token is requested without naming
 * a note.
 */
export const getCaptureToken = operation('getCaptureToken', async (token: Token, id?: Id) => {
  const body = { meeting_id: id, scope: 'chat_stream' };
  return validateAnswer(
    CaptureToken,
    await write(token, 'POST', aiNotepadV1.captureToken, { body }),
    'getCaptureToken',
  );
});

/** Uploads a file in the request itself, for servers that provide no URL for the upload. */
export const uploadAudioDirect = operation(
  'uploadAudioDirect',
  async (token: Token, id: Id, file: Blob, { idempotencyKey }: Repeatable = {}) => {
    const body = new FormData();
    body.append('file', file);
    // To retry safely after a lost response, the caller must pass the same `idempotencyKey` again.
    // Without one, each call gets a new key and counts as a new upload.
    const headers = idempotencyHeaders(idempotencyKey);
    return parseMeetingAnswer(
      await write(token, 'POST', aiNotepadV1.audio(id), { body, headers }),
      'uploadAudioDirect',
    );
  },
);

/** Requests a URL to which a file can be uploaded. */
export const uploadAudioInit = operation(
  'uploadAudioInit',
  async (token: Token, id: Id, file: AudioUploadFile, { idempotencyKey }: Repeatable = {}) => {
    const request = { body: file, headers: idempotencyHeaders(idempotencyKey) };
    return validateAnswer(
      AudioUploadTicket,
      await write(token, 'POST', aiNotepadV1.audioInit(id), request),
      'uploadAudioInit',
    );
  },
);

/**
 * The last step after `uploadAudioInit`. It sends only the ID of the stored file, so the upload
 * must have finished before.
 */
export const uploadAudioComplete = operation(
  'uploadAudioComplete',
  async (token: Token, id: Id, signedBlobId: string) => {
    const body = { signed_blob_id: signedBlobId };
    return parseMeetingAnswer(
      // Tries again after a lost response. Otherwise the user would have to upload the whole file again.
      await writeUntilKnown(token, 'POST', aiNotepadV1.audioComplete(id), { body }),
      'uploadAudioComplete',
    );
  },
);

export const transcribeText = operation(
  'transcribeText',
  async (token: Token, id: Id, text: string, { idempotencyKey }: Repeatable = {}) => {
    const request = { body: { text }, headers: idempotencyHeaders(idempotencyKey) };
    return parseMeetingAnswer(await write(token, 'POST', aiNotepadV1.transcribeText(id), request), 'transcribeText');
  },
);

/**
 * `satisfies` rejects entries that aren't a `RegenerateTarget`, but doesn't notice a missing one.
 * A target added to the type must be added here too, or `regenerate` refuses it.
 */
const regenerateTargets: readonly string[] = [
  'summary',
  'insights',
  'action_items',
  'all',
] satisfies RegenerateTarget[];

export const regenerate = operation(
  'regenerate',
  async (token: Token, id: Id, target?: RegenerateTarget, { idempotencyKey }: Repeatable = {}) => {
    // A missing target is allowed and isn't sent. An empty string is refused like any other
    // unknown target.
    if (target !== undefined && !regenerateTargets.includes(target)) {
      throw new AiNotepadApiError('unsupported_target', `Unsupported regenerate target: ${target}`);
    }
    const request = { body: { target }, headers: idempotencyHeaders(idempotencyKey) };
    return validateAnswer(
      regenerateResponse,
      await write(token, 'POST', aiNotepadV1.regenerate(id), request),
      'regenerate',
    );
  },
);

/**
 * Either "auto" or the ID of a template, which must be a positive integer. The type can't express
 * that, so `reshapeMeeting` checks it.
 */
export type ReshapeTemplate = 'auto' | number;

/** Asks the AI to rewrite the notes with a template. */
export const reshapeMeeting = operation(
  'reshapeMeeting',
  async (token: Token, id: Id, template: ReshapeTemplate, { idempotencyKey }: Repeatable = {}) => {
    // 7 passes, while 0, -1, 1.5, NaN and the string "7" are refused without a request.
    if (template !== 'auto' && !(Number.isInteger(template) && template > 0)) {
      throw new AiNotepadApiError('note_template_id_required', `Unsupported note template id: ${template}`);
    }
    const request = { body: { note_template_id: template }, headers: idempotencyHeaders(idempotencyKey) };
    return validateAnswer(
      reshapeResponse,
      await write(token, 'POST', aiNotepadV1.reshape(id), request),
      'reshapeMeeting',
    );
  },
);

/** Returns a ticket that live transcription needs to connect to the server. Null when the server gives none. */
export async function requestTranscriptionTicket(token: Token, sessionId: string): Promise<string | null> {
  // Not wrapped in `operation`, so fixture mode doesn't replace it here. The `await` inside the
  // `try` turns a failed request into null, so callers need to handle only a missing ticket, not a
  // rejection.
  try {
    const response = await write(token, 'POST', aiNotepadV1.transcriptionTickets, { body: { session_id: sessionId } });
    const ticket = isRecord(response) ? response.ticket : null;
    // An empty or non-text ticket counts as none.
    return typeof ticket === 'string' && ticket ? ticket : null;
  } catch (failure) {
    log.warn('[aiNotepadService/requestTranscriptionTicket]', 'no ticket', failure);
    return null;
  }
}
