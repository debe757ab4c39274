/*
 * Describes with Zod the responses and push events about recordings, from the recorder's
 * configuration and uploads to comments, sharing, viewers and captions. `recordingSchema` is the
 * central piece, used both for a single recording and in the library list. A required field that
 * is missing fails a single object, whereas `listOf` and `mainListOf` drop a failing entry and
 * keep the rest of the list. The objects are loose, so undeclared keys are kept, and the exported
 * types are inferred from the schemas.
 */
import { z } from 'zod';
import {
  flag,
  listOf,
  mainListOf,
  nullishNumber,
  nullishText,
  number,
  optionalFlag,
  optionalNumber,
  optionalText,
  text,
  textList,
} from './schemaParts';

export const recorderSettingsSchema = z.looseObject({
  public_links_enabled: optionalFlag,
  public_link_max_days: optionalNumber,
  allow_downloads: optionalFlag,
  transcription_enabled: optionalFlag,
  ai_summary_enabled: optionalFlag,
  max_upload_size_mb: optionalNumber,
  default_visibility: optionalText,
});
export type RecorderSettingsPayload = z.infer<typeof recorderSettingsSchema>;

/**
 * Also nested in the configuration below, so a change here affects both that response and the one
 * for the preferences alone.
 */
export const recorderPreferencesSchema = z.looseObject({
  default_visibility: nullishText,
  own_default_visibility: nullishText,
  /** True when the tenant sets the visibility and the user can't choose it. */
  visibility_enforced: optionalFlag,
  default_transcribe: optionalFlag,
  notify_first_view: optionalFlag,
});
export type RecorderPreferencesPayload = z.infer<typeof recorderPreferencesSchema>;

export const recorderCapabilitiesSchema = z.looseObject({
  upload: optionalFlag,
  share: optionalFlag,
  public_links: optionalFlag,
  send_to_chat: optionalFlag,
  send_to_chat_grants_access: optionalFlag,
  handoffs: textList.optional(),
});
export type RecorderCapabilitiesPayload = z.infer<typeof recorderCapabilitiesSchema>;

/**
 * `settings` is required even if it is empty: `{ recorder: { settings: {} } }` passes, while `{
 * recorder: { enabled: true } }` is refused. Code that has a parsed configuration can therefore
 * read `recorder.settings` without a check, but not `preferences` or `capabilities`.
 */
export const recorderConfigSchema = z.looseObject({
  recorder: z.looseObject({
    enabled: optionalFlag,
    settings: recorderSettingsSchema,
    preferences: recorderPreferencesSchema.optional(),
    capabilities: recorderCapabilitiesSchema.optional(),
  }),
});

export const recorderPreferencesResponseSchema = z.looseObject({ preferences: recorderPreferencesSchema });

const personSchema = z.looseObject({ id: number, name: nullishText });

/**
 * Shared by recordings and captions. An entry without a `language` is dropped, because nothing
 * could be requested with it. `source` is a flag here, unlike the `source` of a recording, which
 * is a text.
 */
const captionLanguagesSchema = listOf(z.looseObject({ language: text, label: optionalText, source: optionalFlag }));

/**
 * `id`, `kind`, `title`, `status` and `visibility` are required. `kind` accepts only its two
 * values, so 'gif' is refused, whereas `status` and `visibility` are plain texts and let new
 * values through. Sharing entries, caption languages and chapters that fail their check are
 * dropped without losing the recording.
 */
export const recordingSchema = z.looseObject({
  id: number,
  kind: z.enum(['video', 'screenshot']),
  title: text,
  description: nullishText,
  owner: personSchema.nullish(),
  source: nullishText,
  client_capture_id: nullishText,
  captured_at: nullishText,
  created_at: nullishText,
  status: text,
  processing_stage: nullishText,
  error_message: nullishText,
  detail: optionalFlag,
  deleted: optionalFlag,
  days_until_purge: nullishNumber,

  content_type: nullishText,
  byte_size: nullishNumber,
  width: nullishNumber,
  height: nullishNumber,
  duration_seconds: nullishNumber,
  url: nullishText,
  thumbnail_url: nullishText,
  web_url: nullishText,
  public_url: nullishText,
  has_annotations: optionalFlag,
  annotations_url: nullishText,

  visibility: text,
  permission: nullishText,
  shared_with: listOf(z.looseObject({ user_id: number, name: nullishText, permission: text })).nullish(),
  allow_download: optionalFlag,
  can_download: optionalFlag,
  can_edit: optionalFlag,
  can_delete: optionalFlag,

  views_count: nullishNumber,
  unique_viewers_count: nullishNumber,
  completion_rate: nullishNumber,
  comments_count: optionalNumber,
  cta_label: nullishText,
  cta_url: nullishText,
  cta_clicks_count: nullishNumber,

  language: nullishText,
  has_transcript: optionalFlag,
  caption_languages: captionLanguagesSchema.optional(),
  summary_markdown: nullishText,
  chapters: listOf(z.looseObject({ start_seconds: number, title: text })).nullish(),
});
/**
 * `status` and `visibility` are plain strings in this type, so the compiler can't tell whether
 * code that compares them covers each value.
 */
export type RecordingPayload = z.infer<typeof recordingSchema>;

/**
 * `processing` may be missing, but when it is present it must say whether processing has
 * `started`.
 */
export const recordingResponseSchema = z.looseObject({
  recording: recordingSchema,
  /** True when the recording already existed, so that no new one was created. */
  existing: optionalFlag,
  processing: z.looseObject({ started: flag }).optional(),
});

/**
 * One bad recording doesn't cost the user the whole library: it is left out and the others stay.
 * An ID sent as '1' is turned into 1 here, although `recordingSchema` alone refuses it.
 * `next_cursor` is null on the last page.
 */
export const recordingListSchema = z.looseObject({
  recordings: mainListOf(recordingSchema),
  next_cursor: nullishNumber,
  scope: optionalText,
  sort: optionalText,
});

/**
 * The blob ID and the address are both required, since an upload with only one of them couldn't be
 * completed. `limits` may be missing, but if it is sent it needs both the size and the list of
 * types.
 */
export const recordingUploadInitSchema = z.looseObject({
  recording_id: number,
  upload: z.looseObject({
    signed_blob_id: text,
    url: text,
    headers: z.record(text, text).optional(),
    expires_at: nullishText,
  }),
  limits: z.looseObject({ max_bytes: number, allowed_types: textList }).optional(),
});

/**
 * A smaller answer than `recordingSchema`, with its own ID key `recording_id`. Apart from that ID
 * only `status` is required, so the addresses and the duration can still be missing.
 */
export const recordingStatusSchema = z.looseObject({
  recording_id: number,
  status: text,
  processing_stage: nullishText,
  error_message: nullishText,
  duration_seconds: nullishNumber,
  url: nullishText,
  thumbnail_url: nullishText,
  web_url: nullishText,
});

/**
 * Holds what comments and replies have in common. It is kept apart from `recordingCommentSchema`
 * so that a comment can contain replies without the schema having to refer to itself.
 */
const replySchema = z.looseObject({
  id: number,
  parent_comment_id: nullishNumber,
  author: personSchema.nullish(),
  body: nullishText,
  body_html: nullishText,
  created_at: nullishText,
  /** The position in the recording that the comment is about. */
  anchor_seconds: nullishNumber,
  can_delete: optionalFlag,
});

/**
 * Replies go one level deep. For `{ id: 1, replies: [{ body: 'Yes' }] }` the result is `{ id: 1,
 * replies: [] }`: the reply has no ID and is dropped, but the comment stays.
 */
export const recordingCommentSchema = replySchema.extend({ replies: listOf(replySchema).optional() });
export type RecordingCommentPayload = z.infer<typeof recordingCommentSchema>;

export const recordingCommentsSchema = z.looseObject({
  recording_id: number,
  can_comment: optionalFlag,
  comments: listOf(recordingCommentSchema),
});

/**
 * `permission` is required as in the `shared_with` entries of a recording, but this entry also has
 * an ID of its own, separate from `user_id`.
 */
export const recordingShareSchema = z.looseObject({
  id: number,
  user_id: number,
  name: nullishText,
  email: nullishText,
  permission: text,
});
export type RecordingSharePayload = z.infer<typeof recordingShareSchema>;

/**
 * A share that fails its check is left out, so the list can be shorter than what the server sent.
 */
export const recordingSharesSchema = z.looseObject({
  recording_id: number,
  shares: mainListOf(recordingShareSchema),
});

/**
 * `password` is a flag, not the password's text. `token` and `url` are required, because a link
 * without them couldn't be used.
 */
export const shareLinkSchema = z.looseObject({
  id: number,
  token: text,
  url: text,
  embed_url: optionalText,
  label: nullishText,
  status: optionalText,
  auto: optionalFlag,
  expires_at: nullishText,
  revoked_at: nullishText,
  password: optionalFlag,
  require_email: optionalFlag,
  allow_download: optionalFlag,
  max_views: nullishNumber,
  view_count: optionalNumber,
});
export type ShareLinkPayload = z.infer<typeof shareLinkSchema>;

export const shareLinksSchema = z.looseObject({
  share_links: mainListOf(shareLinkSchema),
  public_links_enabled: optionalFlag,
});

/**
 * Both results count as success: 'duplicate' passes just like 'queued', so the caller has to look
 * at `status` to tell them apart. Any other value, such as 'sent', is refused.
 */
export const sendToChatResponseSchema = z.looseObject({
  status: z.enum(['queued', 'duplicate']),
  room_id: number,
  message_id: nullishNumber,
  parent_message_id: nullishNumber,
  in_thread: optionalFlag,
  link: optionalText,
  url: nullishText,
});

export const recordingViewerSchema = z.looseObject({
  user_id: number,
  name: nullishText,
  avatar_url: nullishText,
  last_watched_at: nullishText,
  furthest_seconds: nullishNumber,
  plays: nullishNumber,
  completed: optionalFlag,
});
export type RecordingViewerPayload = z.infer<typeof recordingViewerSchema>;

/**
 * `viewers` can hold fewer people than `total`, as `truncated` and `limit` show, so its length
 * shouldn't be used as the number of viewers.
 */
export const recordingViewersSchema = z.looseObject({
  recording_id: number,
  duration_seconds: nullishNumber,
  completion_rate: nullishNumber,
  total: nullishNumber,
  /** How often the recording was played through share links. */
  link_plays: nullishNumber,
  viewers: listOf(recordingViewerSchema),
  truncated: optionalFlag,
  limit: nullishNumber,
});
export type RecordingViewersPayload = z.infer<typeof recordingViewersSchema>;

/**
 * The outer `text` key may be null, but a segment needs its start, end and text. There, `text` is
 * shorthand for a key checked by the schema of the same name. A segment that lacks one of the
 * three is dropped.
 */
export const recordingTranscriptSchema = z.looseObject({
  recording_id: number,
  language: nullishText,
  has_transcript: optionalFlag,
  text: nullishText,
  segments: listOf(z.looseObject({ start: number, end: number, text })),
});
export type RecordingTranscriptPayload = z.infer<typeof recordingTranscriptSchema>;

/**
 * `vtt` is required, so a response with only a language is refused instead of producing empty
 * captions.
 */
export const recordingCaptionsSchema = z.looseObject({
  recording_id: number,
  language: text,
  vtt: text,
  languages: captionLanguagesSchema.optional(),
});

/** The payload of the push event "recording:status". */
export const recordingStatusEventSchema = z.looseObject({
  recording_id: number,
  kind: nullishText,
  title: nullishText,
  status: text,
  processing_stage: nullishText,
  error_message: nullishText,
  web_url: nullishText,
  duration_seconds: nullishNumber,
  has_transcript: optionalFlag,
  has_summary: optionalFlag,
});
export type RecordingStatusEvent = z.infer<typeof recordingStatusEventSchema>;

/** The payload of the push event "recording:engagement". */
export const recordingEngagementEventSchema = z.looseObject({
  recording_id: number,
  plays: optionalNumber,
  unique_viewers: optionalNumber,
  completion_rate: nullishNumber,
  comments_count: optionalNumber,
});

/** The payload of the push event "recording:first_view". */
export const recordingFirstViewEventSchema = z.looseObject({
  recording_id: number,
  title: nullishText,
  watcher: nullishText,
  watched_at: nullishText,
});
