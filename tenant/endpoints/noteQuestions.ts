/*
 * Answers questions about notes as a stream of events and returns the questions asked earlier
 * about one note. The rules of the question narrow down which notes are searched, and
 * answerQuestion produces the events from them. A question asked on a note also passes that note
 * along as `kept`, while one asked about the notepad in general passes null.
 */
import { z } from 'zod';
import { isoTime } from '../company/personPayload';
import { id, nonBlank, text } from '../http/fields';
import { EventStream, Reply } from '../http/Reply';
import { refuse } from '../http/refuse';
import { route, type SignedInCall } from '../http/route';
import { answerQuestion } from '../notepad/answerQuestion';
import { noteRoute } from '../notepad/noteRoute';
import { findNotebook, type Note, notesFor } from '../notepad/notes';

const questionRules = z.strictObject({
  message: nonBlank,
  capture_token: text.optional(),
  source_scope: text.optional(),
  meeting_ids: z.array(id).optional(),
  notebook_id: id.optional(),
  from: text.optional(),
  to: text.optional(),
});
type Question = z.output<typeof questionRules>;

const stream = (notes: readonly Note[], { company, me, body }: SignedInCall<unknown, Question>, kept: Note | null) =>
  new Reply(200, new EventStream(answerQuestion(company, { notes, question: body.message, by: me, kept })), {
    'content-type': 'text/event-stream; charset=utf-8',
    'cache-control': 'no-store',
  });

function askedNotes({ company, me, body }: SignedInCall<unknown, Question>): Note[] {
  const { meeting_ids: ids, notebook_id: notebookId, from, to } = body;
  const notebook = notebookId === undefined ? null : findNotebook(company, notebookId, me);
  // A missing limit leaves that side open. A date that can't be parsed becomes NaN, and as each
  // comparison with NaN is false, no note is found then.
  const start = from ? Date.parse(from) : 0;
  const end = to ? Date.parse(to) : Number.POSITIVE_INFINITY;
  return notesFor(company, me).filter((note) => {
    // The time of the meeting counts if it is known, otherwise that of the note's creation.
    // Filters that are absent let each note pass, but an empty list of ids is present and matches
    // none.
    const at = note.occurredAt ?? note.createdAt;
    const isMeant = (!ids || ids.includes(note.id)) && (!notebook || note.notebook === notebook);
    return note.deletedAt === null && isMeant && at >= start && at <= end;
  });
}

export const noteQuestions = [
  noteRoute('POST /chat', { body: questionRules }, (call) => {
    if (call.note.deletedAt !== null) refuse(409, 'note_deleted', 'This note is in the trash.');
    // Only the presence of `source_scope` matters here, not its text. With it, the search covers
    // the notes that the filters leave, which need not include this one, yet the question still
    // belongs to this note.
    return stream(call.body.source_scope ? askedNotes(call) : [call.note], call, call.note);
  }),

  route('POST /api/v1/ai_notepad/chat', { body: questionRules }, (call) => stream(askedNotes(call), call, null)),

  noteRoute('GET /chat_history', {}, ({ me, note }) => ({
    meeting_id: note.id,
    messages: (note.questions.get(me) ?? []).map(({ at, ...message }) => ({ ...message, created_at: isoTime(at) })),
  })),
];
