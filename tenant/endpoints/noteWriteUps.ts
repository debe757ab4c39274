/*
 * Serves a note's transcript, written sections, section revisions and action items, plus the
 * caller's own action items across notes. Manual edits and restored versions go through
 * changeSection, while writeUpNote and reviseSection are started without being awaited, so those
 * replies show the state at the start and clients ask again later. Action items change through
 * changeItem, whether the call reaches them through their note or through their own id with
 * findItem. Everything is kept on the shared note object, and changes to speakers and items are
 * followed by touch.
 */
import { z } from 'zod';
import { id, nonBlank, text } from '../http/fields';
import { handleOnce } from '../http/handleOnce';
import { Reply } from '../http/Reply';
import { refuse } from '../http/refuse';
import { route, type SignedInCall } from '../http/route';
import { notifyAssignee, touch } from '../notepad/noteEvents';
import { artifactsPayload, artifactsStatus, itemPayload, transcriptPayload } from '../notepad/notePayload';
import { checkCanEdit, type NoteCall, noteRoute } from '../notepad/noteRoute';
import { type ActionItem, addItem, nextNotepadId, notepadOf, roleIn, type Section } from '../notepad/notes';
import { noteTemplates } from '../notepad/noteTemplates';
import { changeSection, reviseSection, sectionResponse, versionPayload } from '../notepad/sections';
import { writeUpNote } from '../notepad/writeUpNote';
import { makeTaskOf } from '../tasks/taskNotice';

const section = z.enum(['summary', 'insights', 'action_items', 'outline']);

const beingWritten = ({ note }: NoteCall) => ({
  id: note.id,
  status: note.status,
  artifacts_status: artifactsStatus(note),
});

/**
 * The target "all" has no entry, so its lookup gives undefined and writeUpNote gets no section,
 * just as in the reshape endpoint, which omits that argument.
 */
const targets: Record<string, Section | undefined> = {
  summary: 'summary',
  insights: 'insights',
  action_items: 'action_items',
};

/**
 * Query values arrive as strings, so both numbers are coerced first. There are no defaults here:
 * an endpoint that needs one sets it when it reads the query.
 */
const paging = z.strictObject({
  cursor: z.coerce.number().int().min(0).optional(),
  limit: z.coerce.number().int().min(1).max(1000).optional(),
});

/**
 * An absent field keeps its value, while null clears the due date or the assignee. Unknown fields
 * are rejected.
 */
const itemRules = z.strictObject({
  title: nonBlank.max(500).optional(),
  due_date: z.iso.date().nullish(),
  assignee_user_id: id.nullish(),
  commitment_type: z.enum(['hard', 'soft', 'decision', 'fyi']).optional(),
  done: z.boolean().optional(),
});
type ItemChange = z.output<typeof itemRules>;

/**
 * Applies a partial change to an item, for new and existing items alike, and then decides whether
 * the assignee should hear of it. The old assignee and done state must be read first, because the
 * lines below overwrite them.
 */
function changeItem({ company, me }: SignedInCall, item: ActionItem, change: ItemChange): void {
  const before = item.assignee;
  const wasDone = item.doneAt !== null;
  // Keeps the title from before the first change. Later changes don't replace it, and it is also
  // set when the change leaves the title alone.
  item.changedFrom ??= item.title;
  item.title = change.title ?? item.title;
  item.kind = change.commitment_type ?? item.kind;
  if (change.due_date !== undefined) item.dueOn = change.due_date;
  // Null unassigns the item, and so does an id that matches nobody in the company.
  if (change.assignee_user_id !== undefined) {
    item.assignee = change.assignee_user_id === null ? null : (company.people.get(change.assignee_user_id) ?? null);
  }
  // Marking a done item as done again keeps its first completion time. Only false clears it.
  if (change.done !== undefined) item.doneAt = change.done ? (item.doneAt ?? company.now()) : null;
  item.updatedAt = company.now();
  const isNews = item.assignee === before ? wasDone !== (item.doneAt !== null) : item.assignee !== me;
  if (isNews) notifyAssignee(company, item);
  touch(company, item.note);
}

/**
 * Returns an action item. Fails when the user can't change it: it must be assigned to them, or belong to a note that
 * they can edit.
 */
function findItem({ company, me, params }: SignedInCall): ActionItem {
  // This searches the items of all notes, including deleted ones. An id that isn't a number
  // becomes NaN, which equals no id and so ends in the 404 below.
  const items = [...notepadOf(company).notes.values()].flatMap((note) => note.items);
  const item = items.find((each) => each.id === Number(params.item));
  // Someone who is neither the assignee nor has a role in the note gets the same answer as for an
  // item that doesn't exist.
  const isKnown = item && (item.assignee === me || roleIn(item.note, me));
  if (!isKnown) return refuse(404, 'not_found', 'This action item is gone.');
  // Assignees may change their item without any role in its note. Everyone else needs edit rights,
  // so a role alone isn't enough.
  if (item.assignee !== me) checkCanEdit({ note: item.note, me });
  return item;
}

/**
 * The first list holds the items to turn into tasks, the second the items that the offer showed.
 */
const offerRules = z.strictObject({ item_ids: z.array(id), offered_item_ids: z.array(id) });

/** Endpoints for a note's transcript, for its summary with earlier versions, and for its action items. */
export const noteWriteUps = [
  noteRoute('GET /transcript', { query: paging.extend({ full: text.optional() }) }, ({ note, query }) =>
    transcriptPayload(note, { ...query, full: query.full === 'true' }),
  ),

  noteRoute('PATCH /speakers/:speaker', { body: z.strictObject({ name: nonBlank.max(100) }) }, (call) => {
    checkCanEdit(call);
    const { company, note, params, body } = call;
    const speaker = note.speakers.find((each) => each.id === params.speaker);
    if (!speaker) return refuse(404, 'not_found', 'Nobody of this name speaks here.');
    // Transcript segments refer to a speaker by id, so changing the name here is enough and no
    // segment needs rewriting.
    speaker.name = body.name;
    touch(company, note);
    return { speakers: note.speakers };
  }),

  noteRoute('GET /artifacts', {}, ({ note }) => artifactsPayload(note)),

  noteRoute(
    'POST /regenerate',
    { body: z.strictObject({ target: z.enum(['summary', 'insights', 'action_items', 'all']).default('all') }) },
    (call) => {
      // The check stands outside handleOnce, so it runs for every call, whatever handleOnce does
      // with a repeated one.
      checkCanEdit(call);
      return handleOnce(call, () => {
        void writeUpNote(call.company, call.note, targets[call.body.target]);
        return { meeting: beingWritten(call), target: call.body.target };
      });
    },
  ),

  noteRoute(
    'POST /reshape',
    { body: z.strictObject({ note_template_id: z.union([z.literal('auto'), id]) }) },
    (call) => {
      checkCanEdit(call);
      const { company, note, body } = call;
      // "auto" is expected to match no template and so gives null, which is a valid choice. An
      // unknown id also gives null, and only the comparison with "auto" below tells the two apart.
      const template = noteTemplates.find((each) => each.id === body.note_template_id) ?? null;
      if (!template && body.note_template_id !== 'auto')
        refuse(422, 'template_not_found', 'There is no such template.');
      return handleOnce(call, () => {
        // The template must be set before the write-up starts, since writeUpNote receives only the
        // note. Just the id and name are stored, or null for "auto".
        note.template = template && { id: template.id, name: template.name };
        void writeUpNote(company, note);
        return { meeting: beingWritten(call), note_template: note.template };
      });
    },
  ),

  noteRoute('PATCH /section', { body: z.strictObject({ section, content: z.unknown() }) }, (call) => {
    checkCanEdit(call);
    const { company, me, note, body } = call;
    changeSection(company, note, { section: body.section, content: body.content, change: 'manual', by: me });
    return sectionResponse(company, note, body.section, me);
  }),

  noteRoute('PATCH /outline', { body: z.strictObject({ blocks: z.array(z.looseObject({ id: text })) }) }, (call) => {
    checkCanEdit(call);
    const { company, me, note, body } = call;
    // Blocks are only required to have an id. Their other fields pass validation unchanged, so
    // they reach changeSection too.
    changeSection(company, note, { section: 'outline', content: body.blocks, change: 'manual', by: me });
    return { meeting_id: note.id, outline: artifactsPayload(note).outline };
  }),

  noteRoute('GET /section/versions', { query: z.strictObject({ section }) }, ({ company, note, query }) => ({
    meeting_id: note.id,
    section: query.section,
    versions: note.versions
      .filter((version) => version.section === query.section)
      .map((version) => versionPayload(company, version)),
  })),

  noteRoute('POST /section/restore', { body: z.strictObject({ version_id: z.coerce.number() }) }, (call) => {
    checkCanEdit(call);
    const { company, me, note, body } = call;
    const version = note.versions.find((each) => each.id === body.version_id);
    if (!version) return refuse(404, 'not_found', 'This version is gone.');
    // The section gets its own copy, so that later edits to the restored content can't alter the
    // stored version.
    const content = structuredClone(version.content);
    changeSection(company, note, { section: version.section, content, change: 'restored', by: me });
    return sectionResponse(company, note, version.section, me);
  }),

  noteRoute(
    'POST /section/revise',
    {
      body: z.strictObject({
        section,
        revision_action: z.enum(['rewrite', 'expand', 'refine', 'simplify', 'shorten', 'custom']),
        instructions: text.optional(),
        block_id: z.union([text, z.number()]).optional(),
      }),
    },
    (call) => {
      checkCanEdit(call);
      const { company, me, note, body } = call;
      // Without a write-up there is nothing to revise, so the call ends here before any revision
      // is recorded.
      if (!note.writeUp) return refuse(409, 'not_ready', 'This note has not been written up yet.');
      // Only a missing id becomes null. Numbers become strings, so 0 gives "0" and still names a
      // block.
      const blockId = body.block_id === undefined ? null : String(body.block_id);
      const revision = { id: nextNotepadId(company), section: body.section, blockId, status: 'processing' as const };
      // The revision is stored before the work starts, so a client can look it up as soon as it
      // has the id.
      note.revisions.set(revision.id, revision);
      // The stored object itself is passed on, so a status that reviseSection sets on it shows up
      // in the revision endpoint below.
      void reviseSection(company, note, revision, { action: body.revision_action, by: me });
      const told = { revision_id: revision.id, meeting_id: note.id, section: body.section, block_id: blockId };
      return new Reply(202, { ...told, status: revision.status });
    },
  ),

  noteRoute('GET /section/revision', { query: z.strictObject({ revision_id: id }) }, ({ note, query }) => {
    // Revisions are kept per note, so the id of another note's revision ends in a 404.
    const revision = note.revisions.get(query.revision_id);
    if (!revision) return refuse(404, 'not_found', 'There is no such revision.');
    const { id: revisionId, status, section: revised, blockId } = revision;
    return { revision_id: revisionId, status, meeting_id: note.id, section: revised, block_id: blockId };
  }),

  noteRoute('GET /action_items', { query: paging }, ({ company, me, note }) => ({
    action_items: note.items.map((item) => itemPayload(company, item, me)),
  })),

  noteRoute('POST /action_items', { body: itemRules.extend({ title: nonBlank.max(500) }) }, (call) => {
    checkCanEdit(call);
    return handleOnce(call, () => {
      // The item is made with its title alone, and changeItem fills in the rest, so new items
      // follow the same rules for assignees, completion and notices as changed ones.
      const item = addItem(call.company, call.note, { title: call.body.title });
      changeItem(call, item, call.body);
      return new Reply(201, { action_item: itemPayload(call.company, item, call.me) });
    });
  }),

  route(
    'GET /api/v1/ai_notepad/action_items',
    { query: paging.extend({ assignee: z.literal('me') }) },
    ({ company, me, query: { cursor = 0, limit = 25 } }) => {
      // Users also see their action items from notes that they can't open, but none from deleted notes.
      const open = [...notepadOf(company).notes.values()].filter(({ deletedAt }) => deletedAt === null);
      // The cursor is an offset into this list, newest first. With 60 items and a limit of 25, the
      // pages start at 0, 25 and 50. At 50, 75 is not below 60, so has_more is false and
      // next_cursor is null.
      const mine = open
        .flatMap(({ items }) => items.filter(({ assignee }) => assignee === me))
        .sort((one, other) => other.createdAt - one.createdAt);
      const hasMore = cursor + limit < mine.length;
      return {
        action_items: mine.slice(cursor, cursor + limit).map((item) => itemPayload(company, item, me)),
        meta: { limit, has_more: hasMore, next_cursor: hasMore ? cursor + limit : null },
      };
    },
  ),

  route('PATCH /api/v1/ai_notepad/action_items/:item', { body: itemRules }, (call) => {
    const item = findItem(call);
    changeItem(call, item, call.body);
    return { action_item: itemPayload(call.company, item, call.me) };
  }),

  route('DELETE /api/v1/ai_notepad/action_items/:item', {}, (call) => {
    const { note, id: itemId } = findItem(call);
    // An assignee gets through findItem without edit rights, which is enough to change an item but
    // not to delete it.
    checkCanEdit({ note, me: call.me });
    note.items = note.items.filter((each) => each.id !== itemId);
    touch(call.company, note);
  }),

  noteRoute('POST /tasks', { body: offerRules }, (call) =>
    handleOnce(call, () => {
      const { company, note, body } = call;
      const offered = note.items.filter((item) => body.offered_item_ids.includes(item.id));
      for (const item of offered) {
        // A task is made only for an item that is in both lists and belongs to this note.
        if (body.item_ids.includes(item.id)) makeTaskOf(company, item, call.me);
        // The offer ends for accepted and passed-over items alike, so neither is offered again.
        item.isOffered = false;
      }
      touch(company, note);
      const created = body.item_ids.length;
      const message = `${created} ${created === 1 ? 'task' : 'tasks'} created.`;
      return { message, created_count: created, passed_over_count: offered.length - created };
    }),
  ),

  noteRoute(
    'POST /task_offer/dismiss',
    { body: offerRules.pick({ offered_item_ids: true }) },
    ({ company, note, body }) => {
      // Dismissing only ends the offer: the items stay in the note and no task is made.
      for (const item of note.items) if (body.offered_item_ids.includes(item.id)) item.isOffered = false;
      touch(company, note);
    },
  ),
];
