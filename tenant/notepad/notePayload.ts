/*
 * Turns notes, transcripts, action items, members and notebooks into the objects that clients
 * receive, with field names in snake case. The payload for the list of notes is the base: the
 * detailed payload spreads it and adds the text, speakers and recording. Permission flags and pins
 * are worked out for the person passed in, so a payload built for one reader must not be sent to
 * another. Status values are derived from the note on each call, so callers change the note first
 * and build the payload afterwards.
 */
import { cutText } from '../../common/cutText';
import type { Company } from '../company/Company';
import { avatarOf, isoTime } from '../company/personPayload';
import type { Person } from '../company/records';
import { blobAddress } from '../recorder/blobs';
import { accountPayload, activityPayload } from './accounts';
import { htmlToText, noteToText } from './htmlToText';
import { type ActionItem, canEdit, type Note, type Notebook, type Role, roleIn, type WriteUp } from './notes';

const COLOURS = ['#3b7dd8', '#2f8f6b', '#8a5cc2', '#c2413b', '#d08a2e', '#2f9aa0'];

/**
 * Takes the first letter of the first and last word, so "Ada Maria Byron" gives "AB" and "Ada"
 * gives just "A". The colour depends on the id alone and therefore survives a change of name: id 8
 * gives 8 % 6 = 2, the third colour.
 */
export function avatarFields(company: Company, person: Person) {
  const letters = person.name.split(' ').map((word) => word[0] ?? '');
  return {
    name: person.name,
    initials: `${letters[0] ?? ''}${letters.length > 1 ? letters.at(-1) : ''}`,
    color: COLOURS[person.id % COLOURS.length] as string,
    avatar_url: avatarOf(company, person).url,
  };
}

const EXCERPT_CHARS = 140;

/**
 * Uses the note's own text first, and the summary without its Markdown marks when no text is left.
 * The result is null, not an empty string, when both are empty.
 */
function excerptOf({ html, writeUp, title }: Note): string | null {
  // Line breaks become spaces here, so that the excerpt is a single line.
  const text = htmlToText(html).replace(/\s+/g, ' ').trim();
  // Drops a title that the text repeats at its start, because the list shows the title separately.
  // A note that consists of its title only ends up empty here and falls back to the summary.
  const rest = title && text.startsWith(title) ? text.slice(title.length).trim() : text;
  return cutText(rest || (writeUp?.summary ?? '').replace(/[*#_`]/g, ''), EXCERPT_CHARS) || null;
}

/** Returns what the list of notes shows about a note. Some endpoints that change a note respond with this as well. */
export function notePayload(company: Company, note: Note, me: Person) {
  const { notebook, owner } = note;
  // Compares objects, not ids, so the caller must pass the same Person object that the company's
  // records hold.
  const isOwner = owner === me;
  // Pins belong to each reader, so this is the time at which this person pinned the note, whatever
  // others did.
  const pinnedAt = note.pinned.get(me) ?? null;
  return {
    id: note.id,
    title: note.title,
    status: note.status,
    source: note.source,
    notebook: notebook && { id: notebook.id, name: notebook.title },
    notebook_id: notebook?.id ?? null,
    occurred_at: isoTime(note.occurredAt),
    created_at: isoTime(note.createdAt),
    updated_at: isoTime(note.updatedAt),
    duration_sec: note.seconds,
    error_message: note.status === 'failed' ? note.error : null,
    action_items_open_count: note.items.filter(({ doneAt }) => doneAt === null).length,
    action_items_total_count: note.items.length,
    ...(!note.isPlain && { artifacts_status: artifactsStatus(note) }),
    excerpt: excerptOf(note),
    pinned: pinnedAt !== null,
    pinned_at: isoTime(pinnedAt),
    deleted_at: isoTime(note.deletedAt),
    has_ai_lifecycle: !note.isPlain,
    note_template: note.template,
    processing_stage: note.stage,
    stuck: isStuck(note),
    created_by: { id: owner.id, ...avatarFields(company, owner) },
    can_edit: canEdit(note, me),
    can_delete: isOwner,
    can_change_notebook: isOwner,
    can_manage_sharing: isOwner,
    can_view_sharing: isOwner,
    can_remove_members: isOwner,
    can_leave: note.members.has(me),
    leave_keeps_notebook_access: note.members.has(me) && Boolean(notebook?.members.has(me)),
  };
}

/**
 * A stuck note keeps the status "processing". Its error is therefore not sent as error_message,
 * which is filled for failed notes only, and this flag is what tells the client.
 */
const isStuck = ({ error, status }: Note) => status === 'processing' && error === 'stuck';

/**
 * The order of the checks matters: a summary that is being written again counts as pending even
 * while the earlier one still exists. A completed note without a summary counts as failed, which
 * is why the list payload leaves this field out for plain notes.
 */
export function artifactsStatus({ status, writeUp }: Note): 'pending' | 'ready' | 'failed' {
  if (status === 'processing') return 'pending';
  return status === 'failed' || !writeUp ? 'failed' : 'ready';
}

/** Returns a note with its text, but without its summary, transcript and action items. */
export function noteDetail(company: Company, note: Note, me: Person) {
  const { media, overview, activity } = note;
  return {
    ...notePayload(company, note, me),
    notes: noteToText(note.html),
    notes_html: note.html,
    summary_available: Boolean(note.writeUp?.summary),
    insights_available: Boolean(note.writeUp?.decisions.length),
    has_audio_overview: overview?.status === 'ready',
    has_recording: media !== null,
    has_transcript: note.segments.length > 0,
    language: 'en',
    speakers: note.speakers,
    recording: media && { url: blobAddress(company, media), content_type: media.type, expires_in: 3600 },
    invitees: note.invitees,
    account: accountPayload(note.accountId),
    can_log_activity: canEdit(note, me) && note.accountId !== null,
    logged_activity: activity && activityPayload(company, note),
  };
}

/**
 * Stands in for a missing summary so that the lists are empty instead of null. It is shared by all
 * such notes and must not be changed.
 */
const NOTHING: WriteUp = { summary: null, decisions: [], risks: [], themes: [], outline: [] };

/**
 * Can be called at any stage of the note. The finished sections are included only during
 * processing, and an empty outline is sent as null.
 */
export function artifactsPayload(note: Note) {
  const { summary, decisions, risks, themes, outline } = note.writeUp ?? NOTHING;
  return {
    status: artifactsStatus(note),
    summary,
    decisions,
    risks,
    themes,
    error_message: note.status === 'failed' ? note.error : null,
    meeting_type: note.template?.name ?? null,
    meeting_id: note.id,
    stuck: isStuck(note),
    outline: outline.length > 0 ? { version: 1, blocks: outline } : null,
    ...(note.status === 'processing' && { parts_ready: note.ready }),
  };
}

const PAGE_OF_SEGMENTS = 500;

/**
 * Cursor and limit count positions in the list of segments, not their seq values. With 1200
 * segments, cursor 500 and limit 500, the end is 1000 and next_cursor is 1000; the next page ends
 * at 1500, past the last segment, so next_cursor is null. With full set, the limit is ignored but
 * the cursor still applies.
 */
export function transcriptPayload(note: Note, { cursor = 0, limit = PAGE_OF_SEGMENTS, full = false } = {}) {
  const end = full ? note.segments.length : cursor + limit;
  const hasMore = end < note.segments.length;
  return {
    meeting_id: note.id,
    status: note.status,
    ready: note.segments.length > 0,
    speakers: note.speakers,
    segments: note.segments.slice(cursor, end).map(({ id, seq, startMs, endMs, speaker, text }) => ({
      id,
      seq,
      t: startMs / 1000,
      start_ms: startMs,
      end_ms: endMs,
      speaker,
      text,
      is_final: true,
    })),
    meta: { has_more: hasMore, next_cursor: hasMore ? end : null, limit },
  };
}

/**
 * A date without a time is parsed as midnight UTC. Formatting in UTC keeps the day: "2025-03-04"
 * gives "Mar 4, 2025", where a time zone west of UTC would give March 3.
 */
const dayLabel = new Intl.DateTimeFormat('en-US', { dateStyle: 'medium', timeZone: 'UTC' });

/**
 * Ids of the item and its note are strings here, unlike in the note payloads. The time of
 * completion alone decides done, status and the status of the task, so these can't disagree. The
 * reader matters only for can_open, which is false for an assignee without a role in the note.
 */
export function itemPayload(company: Company, item: ActionItem, reader: Person) {
  const { assignee, note } = item;
  return {
    id: String(item.id),
    meeting_id: String(note.id),
    title: item.title,
    assignee: assignee && { user_id: assignee.id, ...avatarFields(company, assignee) },
    due_date: item.dueOn,
    due_label: item.dueOn && dayLabel.format(new Date(item.dueOn)),
    done: item.doneAt !== null,
    completed_at: isoTime(item.doneAt),
    status: item.doneAt === null ? 'pending' : 'completed',
    origin: item.origin,
    commitment_type: item.kind,
    task:
      item.taskId === null
        ? null
        : {
            id: item.taskId,
            status: item.doneAt === null ? 'open' : 'completed',
            assignee_user_id: assignee?.id ?? null,
          },
    task_offered: item.isOffered,
    meeting: {
      id: String(note.id),
      title: note.title,
      status: note.status,
      ...(note.occurredAt !== null && { occurred_at: isoTime(note.occurredAt) }),
      can_open: roleIn(note, reader) !== null,
    },
    created_at: isoTime(item.createdAt),
    updated_at: isoTime(item.updatedAt),
  };
}

/**
 * The caller supplies the role, since a person's role depends on the note or notebook. Any refusal
 * other than "deactivated" still counts as active.
 */
export function memberPayload(company: Company, person: Person, role: 'owner' | Role) {
  return {
    id: person.id,
    user_id: person.id,
    ...avatarFields(company, person),
    role,
    is_owner: role === 'owner',
    email: person.email,
    active: person.refusal !== 'deactivated',
  };
}

export function notebookPayload(notebook: Notebook, notes: Note[], me: Person) {
  const isOwner = notebook.owner === me;
  // Counts only notes that the caller passed in, and skips deleted ones, which still point to
  // their notebook.
  const filed = notes.filter((note) => note.notebook === notebook && note.deletedAt === null);
  return {
    id: notebook.id,
    title: notebook.title,
    note_count: filed.length,
    can_delete: isOwner,
    can_file: isOwner || notebook.members.get(me) === 'editor',
    can_manage_sharing: isOwner,
    can_view_sharing: isOwner,
    can_remove_members: isOwner,
    can_leave: !isOwner,
    leave_filed_count: filed.filter(({ owner }) => owner === me).length,
  };
}
