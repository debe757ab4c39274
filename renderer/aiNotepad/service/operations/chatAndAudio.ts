/*
 * Sends questions to the AI, loads earlier chat messages, and handles audio overviews and
 * recordings. `sendChatMessage` calls `fetch` itself, because its answer is a stream that the
 * caller reads piece by piece. It therefore goes without what `read`, `write` and `operation`
 * provide, such as fixture mode, and converts its own errors. The other functions use those
 * helpers.
 */
import { parseResponse } from '../../../server/apiSchemas/schemaParts';
import { aiNotepadV1 } from '../../../server/endpoints/aiNotepadV1';
import type { Id } from '../../../server/endpoints/pathParts';
import { HttpFailure } from '../../../server/transport/sendHttp';
import { withSessionRefresh } from '../../../server/transport/sessionRefresh';
import {
  AudioOverview,
  audioOverviewStarted,
  chatHistoryResponse,
  type NotepadChatMessage,
} from '../../records/chatRecords';
import { audioUrlResponse } from '../../records/transferRecords';
import { notepadAddress, operation, rawOperation, read, type Token, write } from '../notepadRequest';
import { toNotepadApiError } from '../toNotepadApiError';
import { fittingResponse, validateAnswer } from '../validateAnswer';

export interface NotepadQuestion {
  /**
   * The note that the question is about. Missing if the question is about several notes, which the other fields select.
   */
  meetingId?: Id | null;
  message: string;
  captureToken?: string;
  contextMeetingIds?: readonly Id[];
  sourceScope?: string;
  notebookId?: Id | null;
  from?: string | null;
  to?: string | null;
}

/**
 * Specific notes take precedence over a scope: with `contextMeetingIds` [3, 5] and a
 * `sourceScope`, the body contains "selected" and the two IDs, and the scope, notebook and dates
 * are dropped. An empty list also counts as a selection. Without either, only the message and the
 * capture token are sent, so a notebook or dates have no effect without `sourceScope`.
 */
function questionBody(question: NotepadQuestion): object {
  const { message, captureToken, contextMeetingIds, sourceScope, notebookId, from, to } = question;
  const asked = { message, capture_token: captureToken };
  if (contextMeetingIds) return { ...asked, source_scope: 'selected', meeting_ids: contextMeetingIds };
  if (!sourceScope) return asked;
  // Null becomes undefined, because `JSON.stringify` leaves out undefined fields but would send
  // null.
  return {
    ...asked,
    source_scope: sourceScope,
    notebook_id: notebookId ?? undefined,
    from: from ?? undefined,
    to: to ?? undefined,
  };
}

/**
 * Returns the AI's response as a stream. Rejects with the original error of `fetch` when the connection is lost or the
 * request is aborted.
 */
export async function sendChatMessage(
  token: Token,
  question: NotepadQuestion,
  signal?: AbortSignal | null,
): Promise<Response> {
  const { meetingId } = question;
  const path = meetingId == null ? aiNotepadV1.chatGlobal : aiNotepadV1.chat(meetingId);
  // Takes the token as a parameter, so that `withSessionRefresh` decides which one is sent.
  const ask = async (current: Token) => {
    const response = await fetch(notepadAddress(path) ?? '', {
      method: 'POST',
      credentials: 'omit',
      headers: {
        'Content-Type': 'application/json',
        Accept: 'text/event-stream',
        ...(current ? { Authorization: `Bearer ${current}` } : {}),
      },
      body: JSON.stringify(questionBody(question)),
      signal: signal ?? null,
    });
    // The body must stay unread here, because a stream can be read only once.
    if (response.ok) return response;
    // An error response may have no JSON body. Then `data` is null, and the status is still
    // reported.
    const data: unknown = await response.json().catch(() => null);
    throw new HttpFailure({ status: response.status, data });
  };
  try {
    return await withSessionRefresh(path, token, ask);
  } catch (failure) {
    // Separates requests without an answer from refused ones. An aborted `fetch` throws an
    // `Error`, which is passed on so that callers can recognize it, while a status such as 500
    // arrives as an `HttpFailure` and is converted.
    const isConnectionError = failure instanceof Error && !(failure instanceof HttpFailure);
    throw isConnectionError ? failure : toNotepadApiError(failure, 'sendChatMessage');
  }
}

/**
 * Undefined means that the response didn't fit, which callers can tell from an empty history.
 */
export const getChatHistory = operation(
  'getChatHistory',
  async (token: Token, id: Id): Promise<NotepadChatMessage[] | undefined> =>
    fittingResponse(chatHistoryResponse, await read(token, aiNotepadV1.chatHistory(id)), 'getChatHistory')?.messages,
);

/**
 * Sent once, so a lost response rejects instead of starting the generation again.
 * `getAudioOverview` reads from the same URL.
 */
export const generateAudioOverview = operation('generateAudioOverview', async (token: Token, id: Id) =>
  validateAnswer(
    audioOverviewStarted,
    await write(token, 'POST', aiNotepadV1.audioOverview(id)),
    'generateAudioOverview',
  ),
);

export const getAudioOverview = operation('getAudioOverview', async (token: Token, id: Id) =>
  parseResponse(AudioOverview, await read(token, aiNotepadV1.audioOverview(id))),
);

/** Errors are passed on unchanged. The status 404 or 410 means that the recording was deleted. */
export const getAudioUrl = rawOperation('getAudioUrl', async (token: Token, id: Id) =>
  parseResponse(audioUrlResponse, await read(token, aiNotepadV1.audioUrl(id))),
);
