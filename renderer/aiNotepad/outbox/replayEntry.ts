import type { Id } from '../../server/endpoints/pathParts';
import { isAppOff } from '../../server/isMissingOrForbidden';
import { isAway, isRefused, outcomeOfChange } from '../../server/lostResponses/outcomeOfChange';
import { retryAfterMsOf } from '../../server/transport/rateLimit';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { SectionSaveResult } from '../records/sectionRecords';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';
import type { Token } from '../service/notepadRequest';
import type { NewNotePayload, OutboxEntry } from './outbox';

export type RetryableFailure =
  /** The idempotency key was already used for another request, so the change needs a new one. */
  | { kind: 'rekey' }
  /** When `isGeneral` is true, the error concerns all changes, so sending stops for now. */
  | { kind: 'later'; isGeneral: boolean; retryAfterMs: number };

/** Decides what to do with a waiting change whose request has failed. */
export function classifyFailure(failure: unknown): RetryableFailure | { kind: 'refused' } {
  const { status, code } = failure instanceof AiNotepadApiError ? failure : { status: undefined, code: '' };
  if (code === 'idempotency_conflict' || (status === 409 && code === 'unknown_error')) return { kind: 'rekey' };
  // The company may have disabled the notepad by mistake, so the change stays on this device and is sent later.
  if (isAppOff(failure)) return { kind: 'later', isGeneral: true, retryAfterMs: retryAfterMsOf(failure) ?? 0 };
  if (isRefused(failure) && code !== 'outline_not_ready') return { kind: 'refused' };
  const isGeneral = status === undefined || outcomeOfChange(failure) === 'later' || isAway(failure);
  return { kind: 'later', isGeneral, retryAfterMs: retryAfterMsOf(failure) ?? 0 };
}

const isAbout = (failure: unknown, field: string) =>
  failure instanceof AiNotepadApiError && (failure.fieldErrors ?? []).some((error) => error.field === field);
const hasCode = (failure: unknown, code: string) => failure instanceof AiNotepadApiError && failure.code === code;

/** Creates a note. If the server rejects its notebook or its title, tries again without the rejected part. */
async function createNote(token: Token, note: NewNotePayload, key: string): Promise<NotepadMeeting | undefined> {
  const { text, title, notebookId, structureWithAi } = note;
  try {
    return await aiNotepadService.createQuickNote(token, {
      text,
      ...(title && { title }),
      ...(notebookId != null && { notebookId }),
      structureWithAi: structureWithAi === true,
      idempotencyKey: key,
    });
  } catch (failure) {
    const isUnfiled = notebookId != null && hasCode(failure, 'notebook_not_found');
    if (isUnfiled) return createNote(token, { ...note, notebookId: null }, `${key}-unfiled`);
    if (title && isAbout(failure, 'title')) return createNote(token, { ...note, title: '' }, `${key}-untitled`);
    throw failure;
  }
}

export interface Replayed {
  meeting?: NotepadMeeting;
  section?: SectionSaveResult;
  /** A note that wasn't deleted, because others have changed it. */
  spared?: NotepadMeeting;
}

const madeNote = (meeting: NotepadMeeting | undefined): Replayed => {
  if (meeting?.id == null) throw new AiNotepadApiError('unknown_error', 'create returned no meeting');
  return { meeting };
};

async function deleteUnchanged(token: Token, id: Id, knownAt: number): Promise<Replayed> {
  const note = await aiNotepadService.getMeeting(token, id);
  if (!note) throw new AiNotepadApiError('unknown_error', 'the note could not be read');
  if (note.deleted_at) return {};
  if (Date.parse(note.updated_at ?? '') > knownAt) return { spared: note };
  await aiNotepadService.deleteMeeting(token, id);
  return {};
}

/** Sends a waiting change, except for texts of notes and outlines. Rejects if the request fails. */
export async function replayEntry(entry: OutboxEntry, token: Token): Promise<Replayed> {
  const id: Id = entry.meetingId;
  switch (entry.kind) {
    case 'create_note':
      return madeNote(await createNote(token, entry.payload, entry.idempotencyKey));
    case 'section_save':
      return {
        section: await aiNotepadService.updateMeetingSection(token, id, entry.payload.section, entry.payload.content),
      };
    case 'pin':
      await aiNotepadService.setMeetingPinned(token, id, entry.payload.pinned);
      return {};
    case 'delete':
      return deleteUnchanged(token, id, entry.payload?.changedAt ?? entry.queuedAt);
    case 'restore':
      await aiNotepadService.restoreMeeting(token, id);
      return {};
    default:
      return {};
  }
}
