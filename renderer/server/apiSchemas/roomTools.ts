/*
 * Describes with Zod the responses for the tools around a chat room: statuses, notification
 * levels, approval cards, shifts, webhooks, polls, scheduled messages, drafts and escalations.
 * Most tools have a schema for the thing itself and a small one for the response that wraps it,
 * and where `nullish()` is used in the wrapper, null or a missing key means that there is none.
 * The lists are plain arrays, so one bad entry fails the response. Undeclared keys are kept,
 * except those of a webhook's creator.
 */
import { z } from 'zod';
import {
  anything,
  namedRecordSchema,
  nullishNumber,
  nullishNumberOrText,
  nullishRecord,
  nullishText,
  number,
  numberOrText,
  optionalFlag,
  optionalNumber,
  optionalNumberOrText,
  optionalText,
  text,
  textList,
} from './schemaParts';

/**
 * The user's own status has no user ID and no required field. `userStatusSchema` is for lists of
 * several people and therefore needs `user_id`.
 */
export const ownStatusSchema = z.looseObject({
  emoji: nullishText,
  text: nullishText,
  expires_at: nullishNumberOrText,
  dnd: optionalFlag,
  dnd_until: nullishNumberOrText,
  out_of_office: optionalFlag,
  updated_at: nullishNumberOrText,
});

/** `status` is null or missing when the user has no status. */
export const statusResponseSchema = z.looseObject({ status: ownStatusSchema.nullish() });

export const userStatusSchema = z.looseObject({
  user_id: numberOrText,
  emoji: nullishText,
  text: nullishText,
  expires_at: nullishNumberOrText,
  dnd: optionalFlag,
  out_of_office: optionalFlag,
});
export type UserStatusPayload = z.infer<typeof userStatusSchema>;

export const userStatusesSchema = z.looseObject({ statuses: z.array(userStatusSchema) });

/**
 * Shared by the three levels below, so a new level has to be added only here. Until then a value
 * such as 'muted' is refused.
 */
export const notifyLevelSchema = z.enum(['all', 'mentions', 'none']);

/**
 * `notify_level` is the level in effect and is required. When the setting is null, as in `{
 * notify_level: 'all', notify_level_setting: null }`, it still has a value, so code needn't work
 * out the default itself.
 */
export const roomNotificationsSchema = z.looseObject({
  room_id: optionalNumberOrText,
  notify_level: notifyLevelSchema,
  /** The notification level that the user has chosen for this room. Null means the room's default level. */
  notify_level_setting: notifyLevelSchema.nullish(),
  default_notify_level: notifyLevelSchema.optional(),
});

/** An approval card posted in chat. */
export const decisionCardSchema = z.looseObject({
  id: numberOrText,
  kind: optionalText,
  source_key: optionalText,
  record_id: optionalNumberOrText,
  status: text,
  decided_by: namedRecordSchema.nullish(),
  decided_at: nullishNumberOrText,
  decided_via: nullishText,
  outcome: nullishText,
  gone_reason: nullishText,
  can_approve: optionalFlag,
  can_reject: optionalFlag,
  decline_needs_reason: optionalFlag,
  row: nullishRecord,
});

/**
 * The response may come without a card, but a card that is present needs its ID and its `status`,
 * because without the status nobody could tell whether it is still open.
 */
export const cardDecideResponseSchema = z.looseObject({
  success: optionalFlag,
  message: nullishText,
  warnings: textList.nullish(),
  card: decisionCardSchema.nullish(),
});

/**
 * Each person has a time zone for the shift beside its start and end, so the times can be shown in
 * that zone instead of the reader's.
 */
export const onShiftPersonSchema = z.looseObject({
  id: numberOrText,
  name: nullishText,
  avatar_url: nullishText,
  avatar_updated_at: nullishNumberOrText,
  role: nullishText,
  location: namedRecordSchema.nullish(),
  shift_starts_at: nullishNumberOrText,
  shift_ends_at: nullishNumberOrText,
  shift_time_zone: nullishText,
});

/**
 * `people` can be cut short, as `truncated` tells, so the counts have to be taken from their own
 * fields and not from the length of the list.
 */
export const roomOnShiftPeopleSchema = z.looseObject({
  room_id: optionalNumberOrText,
  on_shift_count: optionalNumber,
  total_count: optionalNumber,
  people: z.array(onShiftPersonSchema),
  truncated: optionalFlag,
});

/** The people who are on shift at a location or in a role, and the room for chatting with them. */
export const onShiftLookupSchema = z.looseObject({
  location: namedRecordSchema.nullish(),
  role: nullishText,
  people: z.array(onShiftPersonSchema),
  total_count: optionalNumber,
  barred_count: optionalNumber,
  truncated: optionalFlag,
  group_too_large: optionalFlag,
  room: nullishRecord,
});

/**
 * The locations are required, but both forms of the roles may be missing: `roles` has plain texts,
 * while `role_options` pairs each value with a label that can be null.
 */
export const onShiftOptionsSchema = z.looseObject({
  locations: z.array(namedRecordSchema),
  locations_truncated: optionalFlag,
  roles: textList.optional(),
  role_options: z.array(z.looseObject({ value: text, label: nullishText })).optional(),
});

/**
 * `created_by` uses `z.object` instead of `z.looseObject` on purpose of effect: only the ID and
 * the name get through, and a creator sent with an `email` loses it. A loose object there would
 * pass such personal data on to the rest of the program.
 */
export const webhookSchema = z.looseObject({
  id: numberOrText,
  room_id: optionalNumberOrText,
  name: text,
  /** The webhook's address, shortened for display. */
  url_hint: nullishText,
  created_at: nullishText,
  last_used_at: nullishText,
  revoked_at: nullishText,
  created_by: z.object({ id: optionalNumberOrText, name: nullishText }).nullish(),
});

export const webhookListSchema = z.looseObject({
  room_id: optionalNumberOrText,
  enabled: optionalFlag,
  can_add: optionalFlag,
  webhooks: z.array(webhookSchema).optional(),
});

export const webhookResponseSchema = z.looseObject({ webhook: webhookSchema });
/**
 * Adds the full address, which the other webhook responses don't declare; they have only the
 * shortened `url_hint`. It is required, so a creation response without it is refused.
 */
export const webhookCreateResponseSchema = webhookResponseSchema.extend({ url: text });

/**
 * `my_votes` points into `options` by position, so `[0]` means the first option and the order of
 * the options must be kept. The schema doesn't check that an index exists in the list, and
 * `options` can be missing altogether.
 */
export const pollSchema = z.looseObject({
  id: numberOrText,
  author_id: nullishNumberOrText,
  question: nullishText,
  options: z.array(z.looseObject({ text: nullishText, votes: optionalNumber })).optional(),
  /** Indexes of the options that the user chose. */
  my_votes: z.array(number).optional(),
  total_votes: optionalNumber,
  voter_count: optionalNumber,
  allow_multiple: optionalFlag,
  closed: optionalFlag,
});

export const pollResponseSchema = z.looseObject({ poll: pollSchema });

/** Responses that contain a message. The message isn't checked here, because `toMessage` accepts any value. */
export const messageResponseSchema = z.looseObject({ message: anything });
/**
 * The same schema object under another name, as in the next line, so a change to
 * `messageResponseSchema` affects both.
 */
export const pollCreateResponseSchema = messageResponseSchema;
export const voiceNoteResponseSchema = messageResponseSchema;

/**
 * `id` is the ID of the scheduled entry. The message that results from it has its own ID in
 * `sent_message_id`, which can be null or missing.
 */
export const scheduledMessageSchema = z.looseObject({
  id: numberOrText,
  room_id: nullishNumberOrText,
  parent_message_id: nullishNumberOrText,
  thread_only: optionalFlag,
  body: nullishText,
  send_at: nullishNumberOrText,
  status: nullishText,
  error: nullishText,
  sent_message_id: nullishNumberOrText,
});

export const scheduledMessageListSchema = z.looseObject({
  scheduled_messages: z.array(scheduledMessageSchema),
  has_more: optionalFlag,
});

export const scheduledMessageResponseSchema = z.looseObject({ scheduled_message: scheduledMessageSchema });

/**
 * Mentions are kept as user IDs beside the text. Each may be a number or a string, so they should
 * be brought to one form before they are compared.
 */
export const draftSchema = z.looseObject({
  body: nullishText,
  mention_user_ids: z.array(numberOrText).optional(),
  updated_at: nullishNumberOrText,
});

/**
 * A null or missing `draft` is a valid answer and has to be handled before its `body` is read.
 */
export const draftResponseSchema = z.looseObject({ draft: draftSchema.nullish() });

/** The number of people that a mention would notify. Above `confirm_above`, the user must confirm the message. */
export const mentionAudienceSchema = z.looseObject({
  count: optionalNumber,
  confirm_above: optionalNumber,
  allowed: optionalFlag,
});

/** The plan to notify a backup person if a message isn't acknowledged in time. */
export const escalationSchema = z.looseObject({
  state: nullishText,
  wait_label: nullishText,
  backup: namedRecordSchema.nullish(),
  escalate_at: nullishNumberOrText,
  escalated_at: nullishNumberOrText,
  pending_count: nullishNumber,
  can_cancel: optionalFlag,
});

/**
 * An empty object passes and means that the message has no escalation.
 */
export const escalationResponseSchema = z.looseObject({ escalation: escalationSchema.nullish() });
