/*
 * Lists, creates, edits, pins, files, trashes and restores notes, and stores the pictures in them.
 * A new note is either plain, just typed text, or one to be written up: createNote starts the
 * write-up at once if there are words to work from and otherwise waits for a recording. Deleting
 * only sets a time on the note, which the list uses to separate the trash from the rest and which
 * restoring clears. Handlers change the note object in place, mostly followed by touch, and build
 * the reply from it afterwards.
 */
import { z } from 'zod';
import { cutText } from '../../common/cutText';
import type { Company } from '../company/Company';
import { isoTime } from '../company/personPayload';
import type { Person } from '../company/records';
import { id, nonBlank, pageNumber, text } from '../http/fields';
import { handleOnce } from '../http/handleOnce';
import { Reply } from '../http/Reply';
import { refuse } from '../http/refuse';
import { route, type SignedInCall } from '../http/route';
import { htmlToText, noteToText, textToHtml } from '../notepad/htmlToText';
import { notifyNoteReaders, notifyNoteRemoved, touch } from '../notepad/noteEvents';
import { artifactsPayload, itemPayload, noteDetail, notePayload, transcriptPayload } from '../notepad/notePayload';
import { checkCanEdit, checkOwner, noteRoute } from '../notepad/noteRoute';
import { findNotebook, makeNote, type Note, nextNotepadId, notesFor } from '../notepad/notes';
import { searchNote } from '../notepad/searchNotes';
import { updateSummaryFromNote } from '../notepad/typedLines';
import { awaitRecording, writeUpNote } from '../notepad/writeUpNote';
import { blobAddress, storeBlob } from '../recorder/blobs';

const MOST_TITLE_CHARS = 255;
/**
 * A first line of exactly 120 characters stays whole. From 121 on it is cut and gets the "…".
 */
const MOST_DERIVED_CHARS = 120;

/** Returns the title of a note without one. The "…" tells clients that the title was shortened. */
function firstLineOf(html: string): string {
  const line = htmlToText(html).split('\n', 1)[0]?.trim() ?? '';
  return line.length > MOST_DERIVED_CHARS ? `${cutText(line, MOST_DERIVED_CHARS).trimEnd()}…` : line;
}

const listRules = z.strictObject({
  cursor: z.coerce.number().int().min(0).optional(),
  limit: z.coerce.number().int().min(1).max(100).default(30),
  page: pageNumber,
  status: text.optional(),
  source: text.optional(),
  notebook_id: id.optional(),
  q: text.default(''),
  view: z.enum(['trash']).optional(),
  filter: z.enum(['meetings', 'shared']).optional(),
  sort: z.enum(['edited', 'created', 'title']).default('edited'),
});
type ListQuery = z.output<typeof listRules>;

/**
 * Dates sort newest first. Notes without a title compare as empty strings and so come before
 * titled ones.
 */
const orders: Record<ListQuery['sort'], (one: Note, other: Note) => number> = {
  edited: (one, other) => other.updatedAt - one.updatedAt,
  created: (one, other) => other.createdAt - one.createdAt,
  title: (one, other) => (one.title ?? '').localeCompare(other.title ?? ''),
};

/**
 * All conditions must hold. Deleted notes appear only in the trash view, and there only for their
 * owner, so combining the trash with the "shared" filter finds nothing.
 */
const isListed = (note: Note, me: Person, query: ListQuery): boolean =>
  (note.deletedAt !== null) === (query.view === 'trash') &&
  (query.view !== 'trash' || note.owner === me) &&
  (!query.status || note.status === query.status) &&
  (!query.source || note.source === query.source) &&
  (query.notebook_id === undefined || note.notebook?.id === query.notebook_id) &&
  (query.filter !== 'meetings' || !note.isPlain) &&
  (query.filter !== 'shared' || note.owner !== me);

function listNotes({ company, me, query }: SignedInCall<ListQuery>) {
  // A given cursor wins over the page. Otherwise page 3 with a limit of 30 starts at (3 - 1) * 30
  // = 60. The cursor must come last here, since its default uses the two values before it.
  const { q, sort, limit, page, cursor = (page - 1) * limit } = query;
  const found = notesFor(company, me)
    .filter((note) => isListed(note, me, query))
    .sort(orders[sort])
    .flatMap((note) => {
      // Undefined means that nothing was searched for, and the note stays. Null means that the
      // search failed to match, and the note is dropped. Only a real match is added to the
      // payload. Searching comes before paging, so has_more counts matches only.
      const match = q.trim() ? searchNote(note, q.trim()) : undefined;
      return match === null ? [] : [{ note, match }];
    });
  const end = cursor + limit;
  const hasMore = end < found.length;
  return {
    meetings: found
      .slice(cursor, end)
      .map(({ note, match }) => ({ ...notePayload(company, note, me), ...(match && { match }) })),
    meta: { has_more: hasMore, next_cursor: hasMore ? end : null, limit },
  };
}

const segmentRules = z.looseObject({
  text,
  speaker: text.nullish(),
  start_ms: z.number().nullish(),
  end_ms: z.number().nullish(),
});

const newNoteRules = z.strictObject({
  source: z.enum(['system_audio', 'voice_note', 'upload', 'paste', 'quick_note']).default('quick_note'),
  title: text.max(MOST_TITLE_CHARS).nullish(),
  text: text.nullish(),
  note: text.nullish(),
  notebook_id: id.nullish(),
  duration_sec: z.number().nonnegative().nullish(),
  occurred_at: z.iso.datetime({ offset: true }).nullish(),
  template_id: z.union([id, text]).nullish(),
  calendar_event_id: text.nullish(),
  calendar_provider: text.nullish(),
  structure_with_ai: z.boolean().optional(),
  segments: z.array(segmentRules).optional(),
});
type NewNote = z.output<typeof newNoteRules>;

/** Returns the name to show for a speaker. Live transcripts only contain "you", "them" or a letter such as "B". */
function speakerName(speaker: string, me: Person): string {
  // Here "you" is whoever sends the transcript, so the name stored is theirs and stays so for
  // other readers. "B" becomes "Speaker B".
  if (speaker === 'you') return me.name;
  return speaker === 'them' ? 'Others' : `Speaker ${speaker}`;
}

/** Converts the lines of a live transcript to the stored format. */
function segmentsOf(
  company: Company,
  me: Person,
  segments: NewNote['segments'] = [],
): Pick<Note, 'segments' | 'speakers'> {
  // Each speaker is listed once, in order of first appearance. Lines without a speaker add none.
  const speakers = [...new Set(segments.flatMap(({ speaker }) => speaker ?? []))];
  // Places count from 1. A line without an end ends where it starts, so a start of 5000 alone
  // gives 5000 to 5000, and a line without any times gets 0 for both.
  return {
    speakers: speakers.map((speaker) => ({ id: speaker, name: speakerName(speaker, me) })),
    segments: segments.map(({ text: said, speaker = null, start_ms: start, end_ms: end }, place) => ({
      id: nextNotepadId(company),
      seq: place + 1,
      startMs: start ?? 0,
      endMs: end ?? start ?? 0,
      speaker,
      text: said,
    })),
  };
}

/**
 * Only a "<" directly followed by a letter, digit or underscore counts, after optional white
 * space. "< 5 people" is therefore treated as plain text.
 */
const looksLikeHtml = (given: string) => /^\s*<\w/.test(given);

/** Converts a text to HTML. Lines that begin with "#" become headings, and lines that begin with "-" become lists. */
const markedToHtml = (text: string): string =>
  textToHtml(text)
    .replace(/<p>(#{1,3}) (.*?)<\/p>/g, (_, { length }: string, words: string) => `<h${length}>${words}</h${length}>`)
    .replace(/<p>- (.*?)<\/p>/g, '<ol><li data-list="bullet">$1</li></ol>')
    .replaceAll('</ol><ol>', '');

/**
 * Builds the note, starts the work that it needs and tells its readers. The meaning of body.text
 * depends on the source: it is the typed note for "quick_note" and the spoken words for every
 * other source, whose typed text comes in body.note.
 */
function createNote(company: Company, me: Person, body: NewNote) {
  const { source, structure_with_ai: asksForAi = false, notebook_id: notebookId, occurred_at: occurredAt } = body;
  // Only a quick note that doesn't ask for AI is plain. A plain note is never written up here and
  // takes its title from its first line when none is given.
  const isPlain = source === 'quick_note' && !asksForAi;
  const typed = (source === 'quick_note' ? body.text : body.note) ?? '';
  // HTML and empty text are kept as they are, and only other text is converted.
  const html = looksLikeHtml(typed) || !typed ? typed : markedToHtml(typed);
  const note = makeNote(company, {
    owner: me,
    source,
    title: body.title?.trim() || (isPlain && firstLineOf(html)) || null,
    isPlain,
    html,
    notebook: notebookId ? findNotebook(company, notebookId, me) : null,
    seconds: body.duration_sec ?? null,
    occurredAt: occurredAt ? Date.parse(occurredAt) : null,
    calendarEventId: body.calendar_event_id ?? null,
    ...segmentsOf(company, me, body.segments),
  });
  const spoken = source === 'quick_note' ? '' : (body.text ?? '');
  // Asking for AI counts as having words, so such a quick note is written up from what was typed
  // instead of waiting for a recording.
  const hasWords = Boolean(spoken.trim()) || note.segments.length > 0 || asksForAi;
  if (!isPlain && hasWords) {
    // Segments that were sent take precedence. The spoken text becomes one segment without speaker
    // or times only when there are none, and this must happen before the write-up starts.
    if (note.segments.length === 0 && spoken) note.segments = segmentsOf(company, me, [{ text: spoken }]).segments;
    void writeUpNote(company, note);
  } else if (!isPlain) {
    // Neither this nor the write-up above is awaited, so the reply goes out while they may still
    // be running.
    void awaitRecording(company, note);
  }
  notifyNoteReaders(company, note, 'created');
  return new Reply(201, {
    meeting: notePayload(company, note, me),
    ...(!isPlain && !hasWords && { processing: { reason: 'awaiting_audio' } }),
  });
}

const MOST_IMAGE_BYTES = 10_485_760;

export const notes = [
  route('GET /api/v1/ai_notepad/meetings', { query: listRules }, listNotes),

  route('POST /api/v1/ai_notepad/meetings', { body: newNoteRules }, (call) =>
    handleOnce(call, () => createNote(call.company, call.me, call.body)),
  ),

  noteRoute('GET', { query: z.strictObject({ include: text.optional() }) }, ({ company, me, note, query }) => {
    // The parameter is a comma-separated list, such as "artifacts,transcript". Names are matched
    // exactly, without trimming, and unknown ones are ignored.
    const parts = query.include?.split(',') ?? [];
    return {
      meeting: noteDetail(company, note, me),
      ...(parts.includes('artifacts') && { artifacts: artifactsPayload(note) }),
      ...(parts.includes('action_items') && {
        action_items: note.items.map((item) => itemPayload(company, item, me)),
      }),
      ...(parts.includes('transcript') && { transcript: transcriptPayload(note) }),
    };
  }),

  noteRoute('PATCH', { body: z.strictObject({ title: text }) }, (call) => {
    checkCanEdit(call);
    const { company, me, note, body } = call;
    // The limit applies to the trimmed title, which is also what gets stored. A blank title
    // becomes null.
    if (body.title.trim().length > MOST_TITLE_CHARS) return refuse(422, 'title_too_long', 'This title is too long.');
    note.title = body.title.trim() || null;
    touch(company, note);
    return { meeting: notePayload(company, note, me) };
  }),

  noteRoute('DELETE', {}, (call) => {
    checkOwner(call);
    const { company, note } = call;
    // Deleting a note that is already in the trash keeps its first deletion time.
    note.deletedAt ??= company.now();
    notifyNoteRemoved(company, note);
    return { id: note.id, deleted: true };
  }),

  noteRoute('POST /restore', { body: z.strictObject({}) }, (call) => {
    checkOwner(call);
    const { company, note } = call;
    note.deletedAt = null;
    touch(company, note);
    return { id: note.id, deleted: false };
  }),

  noteRoute('POST /pin', { body: z.strictObject({}) }, ({ company, me, note }) => {
    // Pins belong to each person, not to the note as a whole. Pinning again keeps the first time.
    const at = note.pinned.get(me) ?? company.now();
    note.pinned.set(me, at);
    return { id: note.id, pinned: true, pinned_at: isoTime(at) };
  }),

  noteRoute('DELETE /pin', {}, ({ me, note }) => {
    note.pinned.delete(me);
    return { id: note.id, pinned: false, pinned_at: null };
  }),

  noteRoute('PATCH /notebook', { body: z.strictObject({ notebook_id: id.nullable() }) }, (call) => {
    checkOwner(call);
    const { company, me, note, body } = call;
    // Null takes the note out of its notebook. Any other id is looked up on behalf of the caller.
    note.notebook = body.notebook_id === null ? null : findNotebook(company, body.notebook_id, me);
    touch(company, note);
    return { meeting: notePayload(company, note, me) };
  }),

  noteRoute('PATCH /notes', { body: z.strictObject({ notes_html: text }) }, (call) => {
    checkCanEdit(call);
    const { company, note, body } = call;
    if (note.deletedAt !== null) return refuse(409, 'note_deleted', 'This note is in the trash.');
    // This must be worked out before the text changes, since it compares the title with the first
    // line of the old text. A note titled "Plan" after its first line "Plan" becomes "Plan B"
    // along with that line, but a title that the user chose stays.
    const isNamedByText = note.isPlain && (!note.title || note.title === firstLineOf(note.html));
    // The old text is kept because updateSummaryFromNote needs both versions to work with.
    const before = note.html;
    note.html = body.notes_html;
    updateSummaryFromNote(note, before, () => nextNotepadId(company));
    // If the new text has no first line, the note keeps its last title instead of losing it.
    if (isNamedByText) note.title = firstLineOf(note.html) || note.title;
    touch(company, note);
    return {
      meeting_id: note.id,
      notes: noteToText(note.html),
      notes_html: note.html,
      status: note.status,
      saved_at: isoTime(note.updatedAt),
      updated_at: isoTime(note.updatedAt),
    };
  }),

  noteRoute('POST /images', { body: z.strictObject({ file: z.instanceof(File) }) }, async (call) => {
    checkCanEdit(call);
    const { company, body } = call;
    // The type and size are checked before the bytes are read out and stored.
    if (!body.file.type.startsWith('image/')) refuse(415, 'unsupported_media_type', 'A note takes pictures only.');
    // The limit is 10 * 1024 * 1024 bytes, and a file of exactly that size still passes.
    if (body.file.size > MOST_IMAGE_BYTES) refuse(413, 'file_too_large', 'This picture is too large.');
    const bytes = new Uint8Array(await body.file.arrayBuffer());
    const image = await storeBlob(company, body.file.name, body.file.type, bytes);
    // This URL becomes part of the note's text, so it must not expire.
    return { image: { url: blobAddress(company, image, 'GET', Number.MAX_SAFE_INTEGER) } };
  }),

  noteRoute('POST /convert', { body: z.strictObject({ mode: nonBlank, transcript_text: text.optional() }) }, (call) => {
    checkCanEdit(call);
    const { company, me, note, body } = call;
    // This replaces the whole transcript with a single segment and empties the list of speakers.
    // If no text is sent, or an empty one, the existing transcript stays and is written up again.
    if (body.transcript_text) Object.assign(note, segmentsOf(company, me, [{ text: body.transcript_text }]));
    void writeUpNote(company, note);
    return { meeting: notePayload(company, note, me) };
  }),
];
