import { z } from 'zod';
import { isRecord } from '../../../../common/isRecord';
import { log } from '../../../foundation/log/log';
import { aiNotepadV1 } from '../../../server/endpoints/aiNotepadV1';
import type { Id } from '../../../server/endpoints/pathParts';
import { fetchHeaders } from '../../../server/transport/requestHeaders';
import { noteHtmlFromText } from '../../noteText/convertNoteText';
import { type NotepadActionItem, toActionItems } from '../../records/actionItemRecords';
import { NotepadArtifacts } from '../../records/artifactRecords';
import {
  meetingCursorPage,
  meetingNumberedPage,
  type NotepadListPage,
  type NotepadMeeting,
  NotepadMeetingDetail,
  NotesSaveResult,
  pinResponse,
  toNotepadMeeting,
  trashResponse,
} from '../../records/meetingRecords';
import { NotepadTranscript } from '../../records/transcriptRecords';
import { AiNotepadApiError } from '../AiNotepadApiError';
import { isNotepadFixtureMode } from '../fixtures/isNotepadFixtureMode';
import {
  idempotencyHeaders,
  notepadAddress,
  operation,
  queryText,
  type Repeatable,
  read,
  type Token,
  write,
  writeUntilKnown,
} from '../notepadRequest';
import { fittingResponse, parseMeetingAnswer, validateAnswer } from '../validateAnswer';

export interface MeetingFilter {
  cursor?: number | null;
  limit?: number;
  perPage?: number;
  status?: string;
  source?: string;
  notebookId?: Id | null;
  q?: string | null;
  view?: string | null;
  filter?: string | null;
  sort?: string | null;
  /** Only sent together with `sort`. Lists without `sort` are requested with `cursor` instead. */
  page?: number;
}

/** Adds the search text to each match, because the match is ignored once the user searches for another text. */
function markMatches(meetings: NotepadMeeting[], q: string | null | undefined): NotepadMeeting[] {
  const query = q?.trim();
  return query ? meetings.map((each) => (each.match == null ? each : { ...each, match_query: query })) : meetings;
}

export const listMeetings = operation(
  'listMeetings',
  async (token: Token, filter: MeetingFilter = {}): Promise<NotepadListPage> => {
    const { cursor, limit, perPage, status, source, notebookId, q, view, sort, page } = filter;
    const query = queryText({
      cursor,
      limit: limit ?? perPage,
      status,
      source,
      notebook_id: notebookId,
      q,
      view,
      filter: filter.filter,
      sort,
      page: sort ? page : null,
    });
    const response = await read(token, aiNotepadV1.meetings + query);
    const followed = meetingCursorPage.safeParse(response);
    if (followed.success) {
      const { meetings, meta } = followed.data;
      return {
        meetings: markMatches(meetings.map(toNotepadMeeting), q),
        nextCursor: meta.next_cursor,
        hasMore: meta.has_more,
      };
    }
    const numbered = meetingNumberedPage.safeParse(response);
    if (numbered.success) {
      const { meetings, has_more: hasMore } = numbered.data;
      return { meetings: markMatches(meetings.map(toNotepadMeeting), q), nextCursor: null, hasMore };
    }
    log.warn('[aiNotepadService/listMeetings]', 'response shape mismatch', z.prettifyError(followed.error));
    throw new AiNotepadApiError('invalid_response', 'listMeetings response did not match either list shape');
  },
);

/**
 * The response for a single note always includes its text, for some notes only as plain text. So if both are missing,
 * the note is empty.
 */
function parseDetail(response: unknown, name: string): NotepadMeeting | undefined {
  const meeting = parseMeetingAnswer(response, name, NotepadMeetingDetail);
  return meeting && { ...meeting, notes_html: meeting.notes_html ?? noteHtmlFromText(meeting.notes) };
}

export const getMeeting = operation('getMeeting', async (token: Token, id: Id) =>
  parseDetail(await read(token, aiNotepadV1.meeting(id)), 'getMeeting'),
);

interface MeetingBundle {
  meeting?: NotepadMeeting;
  artifacts?: NotepadArtifacts;
  actionItems?: NotepadActionItem[];
  transcript?: NotepadTranscript;
}

/** Loads a note with all its parts in one request. Parts that are missing or invalid in the response are undefined. */
export const getMeetingBundle = operation('getMeetingBundle', async (token: Token, id: Id): Promise<MeetingBundle> => {
  const query = queryText({ include: 'artifacts,action_items,transcript' });
  const response = await read(token, aiNotepadV1.meeting(id) + query);
  const name = 'getMeetingBundle';
  const bundle: MeetingBundle = { meeting: parseDetail(response, name) };
  if (!isRecord(response)) return bundle;
  if ('artifacts' in response) {
    const artifacts = fittingResponse(NotepadArtifacts, response.artifacts, name, 'artifacts shape mismatch');
    if (artifacts) bundle.artifacts = artifacts;
  }
  if (Array.isArray(response.action_items)) bundle.actionItems = toActionItems(response.action_items);
  if ('transcript' in response) {
    const transcript = fittingResponse(NotepadTranscript, response.transcript, name, 'transcript shape mismatch');
    if (transcript) bundle.transcript = transcript;
  }
  return bundle;
});

/** Fields with the value null are sent, undefined ones aren't. */
export interface NewMeeting extends Repeatable {
  title?: string | null;
  source?: string;
  notebookId?: Id | null;
  text?: string | null;
  note?: string | null;
  durationSec?: number | null;
  occurredAt?: string | null;
  templateId?: Id | null;
  calendarEventId?: string | null;
  calendarProvider?: string | null;
  segments?: readonly object[];
}

export interface CreatedMeeting {
  meeting: NotepadMeeting | undefined;
  /**
   * Reason why the AI processes the note later or never. "already_exists" means that the calendar event already had a
   * note, which was returned instead of a new one.
   */
  processingReason: string | null;
}

export const createMeeting = operation(
  'createMeeting',
  async (token: Token, options: NewMeeting = {}): Promise<CreatedMeeting> => {
    const body = {
      source: options.source,
      title: options.title,
      text: options.text,
      note: options.note,
      notebook_id: options.notebookId,
      duration_sec: options.durationSec,
      occurred_at: options.occurredAt,
      template_id: options.templateId,
      calendar_event_id: options.calendarEventId,
      calendar_provider: options.calendarProvider,
      segments: options.segments?.length ? options.segments : undefined,
    };
    const headers = idempotencyHeaders(options.idempotencyKey);
    const response = await write(token, 'POST', aiNotepadV1.meetings, { body, headers });
    const processing = isRecord(response) && isRecord(response.processing) ? response.processing : {};
    const reason = processing.reason;
    return {
      meeting: parseMeetingAnswer(response, 'createMeeting'),
      processingReason: typeof reason === 'string' && reason ? reason : null,
    };
  },
);

export interface NewQuickNote extends Repeatable {
  text: string;
  title?: string;
  structureWithAi?: boolean;
  notebookId?: Id | null;
}

export const createQuickNote = operation('createQuickNote', async (token: Token, note: NewQuickNote) => {
  const body = {
    source: 'quick_note',
    text: note.text,
    title: note.title,
    structure_with_ai: note.structureWithAi,
    notebook_id: note.notebookId ?? undefined,
  };
  const headers = idempotencyHeaders(note.idempotencyKey);
  return parseMeetingAnswer(await write(token, 'POST', aiNotepadV1.meetings, { body, headers }), 'createQuickNote');
});

const bareCode = /^[a-z][a-z0-9_]*$/;

/** Creates an `AiNotepadApiError` for a rejected title. Unlike for other errors, the server sends only a code. */
function titleRefusal(failure: unknown): unknown {
  if (!isRecord(failure) || typeof failure.error !== 'string' || !bareCode.test(failure.error)) return failure;
  const message = typeof failure.message === 'string' ? failure.message : 'renameMeeting failed';
  return new AiNotepadApiError(failure.error, message, { status: Number(failure.status) || undefined });
}

export const renameMeeting = operation('renameMeeting', async (token: Token, id: Id, title: string) => {
  const response = await writeUntilKnown(token, 'PATCH', aiNotepadV1.meeting(id), { body: { title } }).catch(
    (failure) => {
      throw titleRefusal(failure);
    },
  );
  return parseMeetingAnswer(response, 'renameMeeting');
});

/** Moves the note to the trash. */
export const deleteMeeting = operation('deleteMeeting', (token: Token, id: Id) =>
  writeUntilKnown(token, 'DELETE', aiNotepadV1.meeting(id)),
);

export const restoreMeeting = operation('restoreMeeting', async (token: Token, id: Id) =>
  validateAnswer(trashResponse, await writeUntilKnown(token, 'POST', aiNotepadV1.restore(id)), 'restoreMeeting'),
);

export const setMeetingPinned = operation('setMeetingPinned', async (token: Token, id: Id, pinned: boolean) => {
  const response = await writeUntilKnown(token, pinned ? 'POST' : 'DELETE', aiNotepadV1.pin(id));
  return validateAnswer(pinResponse, response, 'setMeetingPinned');
});

/** Removes the note from its notebook if `notebookId` is null. */
export const moveMeetingToNotebook = operation(
  'moveMeetingToNotebook',
  async (token: Token, id: Id, notebookId: Id | null) => {
    const body = { notebook_id: notebookId };
    const response = await writeUntilKnown(token, 'PATCH', aiNotepadV1.meetingNotebook(id), { body });
    return parseMeetingAnswer(response, 'moveMeetingToNotebook');
  },
);

/** Asks the AI to turn a typed note into a meeting note with a summary and action items. */
export const convertToMeetingNote = operation(
  'convertToMeetingNote',
  async (token: Token, id: Id, { mode, transcriptText }: { mode: string; transcriptText?: string }) => {
    const body = { mode, transcript_text: transcriptText };
    const response = await write(token, 'POST', aiNotepadV1.convert(id), { body });
    return parseMeetingAnswer(response, 'convertToMeetingNote');
  },
);

export const updateMeetingNotes = operation('updateMeetingNotes', async (token: Token, id: Id, html: string) => {
  const response = await write(token, 'PATCH', aiNotepadV1.notes(id), { body: { notes_html: html } });
  return validateAnswer(NotesSaveResult, response, 'updateMeetingNotes');
});

/** Bytes. Browsers limit the size of requests that continue after the page has closed. */
const UNLOAD_BODY_LIMIT = 60_000;

/**
 * Sends the text of a note while its window is closing, without waiting for a response. Returns false if the text
 * couldn't be sent, for example because it is too long.
 */
export function saveMeetingNotesOnUnload(token: Token, id: Id, html: string): boolean {
  const address = notepadAddress(aiNotepadV1.notes(id));
  if (isNotepadFixtureMode() || !address) return false;
  const body = JSON.stringify({ notes_html: html });
  if (new TextEncoder().encode(body).length > UNLOAD_BODY_LIMIT) return false;
  try {
    const sent = fetch(address, {
      method: 'PATCH',
      keepalive: true,
      credentials: 'omit',
      headers: fetchHeaders(token),
      body,
    });
    sent.catch(() => {});
    return true;
  } catch {
    return false;
  }
}

/** Returns the URL of the stored image. */
export const uploadNoteImage = operation(
  'uploadNoteImage',
  async (token: Token, id: Id, file: Blob, name?: string): Promise<string | undefined> => {
    const body = new FormData();
    body.append('file', file, name ?? 'note-image.png');
    const response = await write(token, 'POST', aiNotepadV1.noteImages(id), { body });
    const image = isRecord(response) && isRecord(response.image) ? response.image : {};
    return typeof image.url === 'string' && image.url ? image.url : undefined;
  },
);

/** URL of the note on the company's website. Undefined until the company's domain is known. */
export const notepadMeetingLink = (id: Id): string | undefined => notepadAddress(`/apps/ai-notepad/meetings/${id}`);
