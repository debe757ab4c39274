import { z } from 'zod';
import {
  anything,
  flag,
  listOf,
  mainListOf,
  nullishNumber,
  nullishText,
  number,
  numberOrText,
  optionalFlag,
  optionalNumber,
  optionalText,
  text,
} from '../../server/apiSchemas/schemaParts';
import type { Id } from '../../server/endpoints/pathParts';
import { CrmAccount, CrmActivity } from './accountRecords';
import type { RecordOf } from './RecordOf';

const meetingStatuses = ['detecting', 'capturing', 'processing', 'completed', 'failed', 'canceled'] as const;
const artifactStatuses = ['pending', 'ready', 'failed'] as const;

const meetingStatus = z.enum(meetingStatuses);
export const artifactStatus = z.enum(artifactStatuses);

const noteTemplateOfMeeting = z.looseObject({ id: number, name: text }).nullish();

const author = { name: optionalText, initials: optionalText, color: optionalText, avatar_url: nullishText };

/** A meeting or note in the form that the app uses. */
export const NotepadMeeting = z.looseObject({
  id: text,
  business_id: optionalText,
  owner_user_id: optionalText,
  title: optionalText,
  /** Undefined for typed notes. */
  status: meetingStatus.optional(),
  source: optionalText,
  /** App in which a recorded call took place. */
  detected_app: nullishText,
  notebook: z.looseObject({ id: numberOrText, name: optionalText }).nullish(),
  notebook_id: nullishNumber,
  started_at: optionalText,
  ended_at: nullishText,
  occurred_at: optionalText,
  created_at: optionalText,
  updated_at: optionalText,
  /**
   * Set when `updated_at` becomes a local time, because unsent text waits on this device. `shown` is a copy of this
   * time, and `server` is the time from the server. Never cleared, but outdated once `updated_at` differs from `shown`.
   */
  waiting_time: z.object({ shown: text, server: optionalText }).optional(),
  duration_sec: optionalNumber,
  date_label: optionalText,
  /** Name of the notebook on older notes. Used when `notebook` isn't set. */
  folder: optionalText,
  starred: optionalFlag,
  visibility: z.enum(['private', 'members', 'shared_link']).optional(),
  failure_reason: z
    .enum([
      'no_audio_captured',
      'permission_denied',
      'device_unavailable',
      'network_lost',
      'empty_transcript',
      'ai_pipeline_error',
      'canceled',
    ])
    .nullish(),
  error_message: nullishText,
  recording: z
    .looseObject({ url: nullishText, content_type: nullishText, duration_sec: optionalNumber, expires_at: nullishText })
    .nullish(),
  audio_overview: z
    .looseObject({
      status: artifactStatus.optional(),
      url: nullishText,
      duration_sec: nullishNumber,
      script_url: nullishText,
      model: optionalText,
    })
    .nullish(),
  document: z
    .looseObject({ web_url: nullishText, export_url: nullishText, format: optionalText, updated_at: optionalText })
    .nullish(),
  action_items_count: optionalNumber,
  action_items_open_count: optionalNumber,
  action_items_total_count: optionalNumber,
  artifacts_status: artifactStatus.optional(),
  share_link_id: nullishText,
  summary_available: optionalFlag,
  has_recording: optionalFlag,
  excerpt: nullishText,
  /** A `SearchMatch`. It is only valid for the search text in `match_query`. */
  match: anything,
  match_query: optionalText,
  /**
   * The user's text. `notes_html` contains it as HTML. If `notes_html` isn't a string, the text hasn't been loaded yet.
   */
  notes: nullishText,
  notes_html: nullishText,
  pinned: optionalFlag,
  pinned_at: nullishText,
  /** Set while the note is in the trash. */
  deleted_at: nullishText,
  /** False for a typed note, which the AI doesn't process. */
  has_ai_lifecycle: optionalFlag,
  note_template: noteTemplateOfMeeting,
  processing_stage: nullishText,
  stuck: optionalFlag,
  can_edit: optionalFlag,
  can_delete: optionalFlag,
  can_change_notebook: optionalFlag,
  can_manage_sharing: optionalFlag,
  can_view_sharing: optionalFlag,
  can_remove_members: optionalFlag,
  can_leave: optionalFlag,
  leave_keeps_notebook_access: optionalFlag,
  can_log_activity: optionalFlag,
  invitees: z.array(z.looseObject({ name: nullishText, email: nullishText })).optional(),
  account: CrmAccount.nullish(),
  logged_activity: CrmActivity.nullish(),
  log_activity_url: nullishText,
  created_by: z.looseObject({ id: numberOrText, ...author }).nullish(),
});

/** `id` is a string for a note that the server doesn't have yet. The status "saving" is only used in this app. */
export type NotepadMeeting = Omit<RecordOf<typeof NotepadMeeting>, 'id' | 'status'> & {
  id: Id;
  status?: (typeof meetingStatuses)[number] | 'saving';
};

/** Time of the note's last change on the server, as far as this device knows. */
export const serverTimeOf = ({
  updated_at: time,
  waiting_time: waiting,
}: Partial<NotepadMeeting>): string | undefined => (waiting && waiting.shown === time ? waiting.server : time);

/** A meeting as the server returns it in lists and after most changes. */
export const NotepadMeetingRow = z.looseObject({
  id: number,
  title: nullishText,
  /** Usually "processing", "completed" or "failed". */
  status: text,
  source: text,
  notebook: z.looseObject({ id: number, name: optionalText }).nullish(),
  notebook_id: number.nullable(),
  occurred_at: text.nullable(),
  created_at: text,
  updated_at: text,
  duration_sec: nullishNumber,
  date_label: optionalText,
  error_message: nullishText,
  action_items_open_count: number,
  action_items_total_count: number,
  artifacts_status: artifactStatus.optional().catch(undefined),
  excerpt: nullishText,
  match: anything,
  pinned: optionalFlag,
  pinned_at: nullishText,
  deleted_at: nullishText,
  has_ai_lifecycle: optionalFlag,
  note_template: noteTemplateOfMeeting,
  processing_stage: nullishText,
  created_by: z.looseObject({ id: number, ...author }).optional(),
});
export type NotepadMeetingRow = RecordOf<typeof NotepadMeetingRow>;

/** Response to a request for a single meeting. */
export const NotepadMeetingDetail = NotepadMeetingRow.extend({
  summary_available: optionalFlag,
  insights_available: optionalFlag,
  has_audio_overview: optionalFlag,
  has_recording: optionalFlag,
  has_transcript: optionalFlag,
  stuck: optionalFlag,
  can_log_activity: optionalFlag,
  logged_activity: CrmActivity.nullish(),
  log_activity_url: nullishText,
  language: nullishText,
  speakers: listOf(z.looseObject({ id: text, name: text })).optional(),
  recording: z
    .looseObject({
      url: text,
      content_type: optionalText,
      byte_size: optionalNumber,
      expires_in: optionalNumber,
    })
    .nullish(),
});
export type NotepadMeetingDetail = RecordOf<typeof NotepadMeetingDetail>;

export const NotepadListMeta = z.looseObject({
  has_more: flag,
  next_cursor: number.nullable(),
  limit: optionalNumber,
  full: optionalFlag,
});
export type NotepadListMeta = RecordOf<typeof NotepadListMeta>;

/** Newer servers return the list of notes in pages with a cursor, older servers in numbered pages. */
export const meetingCursorPage = z.looseObject({ meetings: mainListOf(NotepadMeetingRow), meta: NotepadListMeta });
export const meetingNumberedPage = z.looseObject({
  meetings: mainListOf(NotepadMeetingRow),
  page: number,
  has_more: flag,
});

export interface NotepadListPage {
  meetings: NotepadMeeting[];
  nextCursor: number | null;
  hasMore: boolean;
}

export const SearchMatch = z.object({
  field: text,
  snippet: text,
  /** Start and end of each match in `snippet`. */
  ranges: z.array(z.tuple([number, number])),
});
export type SearchMatch = z.infer<typeof SearchMatch>;

export const pinResponse = z.looseObject({ id: numberOrText, pinned: flag, pinned_at: nullishText });
export const trashResponse = z.looseObject({ id: numberOrText, deleted: flag });

export const NotesSaveResult = z.looseObject({
  meeting_id: numberOrText,
  notes: text.nullable(),
  notes_html: nullishText,
  status: meetingStatus,
  saved_at: text,
});
export type NotesSaveResult = RecordOf<typeof NotesSaveResult>;

export function toNotepadMeeting(row: NotepadMeetingRow | NotepadMeetingDetail): NotepadMeeting {
  const meeting = {
    ...row,
    notebook: row.notebook ?? (row.notebook_id != null ? { id: row.notebook_id } : null),
    started_at: row.occurred_at ?? row.created_at,
    action_items_count: row.action_items_total_count,
  } as NotepadMeeting;
  // The AI doesn't process typed notes, so they have no status.
  if (row.has_ai_lifecycle === false) delete meeting.status;
  if (row.created_by?.id != null) meeting.owner_user_id = String(row.created_by.id);
  return meeting;
}
