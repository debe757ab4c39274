/*
 * Describes the data of the Today panel as Zod schemas, and derives the TypeScript types from them
 * so that the two can't drift apart. `homeService` hands the schemas to `appRequest`, which uses
 * them for the responses, while the components mostly need the types. Fields with a `nullish` part
 * may be null or missing, so their readers need a fallback. `z.object` drops fields that it
 * doesn't name, whereas `z.looseObject` keeps them. Data that is sent or comes from the notepad
 * has a plain interface instead.
 */
import { z } from 'zod';
import type { NotepadActionItem } from '../aiNotepad/records/actionItemRecords';
import {
  anyRecord,
  flag,
  idOfEitherForm,
  listOf,
  nullishFlag,
  nullishNumber,
  nullishNumberOrText,
  nullishText,
  number,
  numberOrText,
  text,
} from '../server/apiSchemas/schemaParts';

/** A list of texts. The server may leave it out when it is empty. */
const texts = listOf(text).default([]);

/** Accepts any object. An empty body counts as an empty object. */
export const anyObjectSchema = z.union([anyRecord, z.literal(['', null]).transform(() => ({}))]);

/** A request that the user can approve or decline. */
export const DecisionRequest = z.object({
  id: numberOrText,
  /** Where the request comes from, for example "leave". It is sent back with the user's decision. */
  source: text,
  title: text,
  subtitle: nullishText,
  kind_label: nullishText,
  url: nullishText,
  requested_at: nullishText,
  urgency: nullishText,
  urgency_label: nullishText,
  can_approve: flag,
  can_decline: flag,
  approve_label: nullishText,
  decline_label: nullishText,
  approved_label: nullishText,
  approved_key: nullishText,
  rejected_label: nullishText,
  rejected_key: nullishText,
  decline_needs_reason: flag,
  approve_question: nullishText,
  decline_question: nullishText,
  requester: nullishText,
  requester_id: nullishNumber,
  requester_photo: nullishText,
  icon: nullishText,
  details: z.array(z.unknown()).nullish(),
  amount: nullishText,
  blocked_reason: nullishText,
  deep_link_label: nullishText,
});
/**
 * Has the same name as the schema. TypeScript keeps values and types apart, so one import can
 * bring both.
 */
export type DecisionRequest = z.infer<typeof DecisionRequest>;

/** Something that the user has to acknowledge, sign, see or claim. */
export const AcknowledgeItem = z.object({
  kind: text,
  id: numberOrText,
  title: text,
  kind_label: nullishText,
  url: nullishText,
  asked_at: nullishText,
  overdue: nullishFlag,
  open_label: nullishText,
  icon: nullishText,
});
export type AcknowledgeItem = z.infer<typeof AcknowledgeItem>;

/**
 * `count` can be higher than the number of rows sent, for example 9 with three rows. Show the
 * count, not the length of a list.
 */
const WaitingOnYou = z.object({
  count: number,
  to_decide: z.object({ count: number, items: listOf(DecisionRequest) }),
  to_acknowledge_count: number,
  items: listOf(AcknowledgeItem),
  /** Names of the sources whose requests could not be loaded, for example "leave". */
  degraded: texts,
});
export type WaitingOnYou = z.infer<typeof WaitingOnYou>;

/**
 * `waiting_on_you` may be missing here, because a response whose status is not "ready" has to pass
 * the schema too. `homeService.attention` then rejects it, so data that was loaded through the
 * service has it.
 */
export const AttentionAnswer = z.object({
  status: text,
  web_path: text,
  waiting_on_you: WaitingOnYou.nullish(),
});
export type AttentionAnswer = z.infer<typeof AttentionAnswer>;

/**
 * `factors`, `plan` and `evidence` become empty lists when the server leaves them out. `deadline`
 * is a text that the drawer shows as it is, not a date to calculate with.
 */
export const FocusItem = z.object({
  id: number,
  title: text,
  summary: nullishText,
  description: nullishText,
  source: nullishText,
  priority_label: nullishText,
  high_priority: flag,
  deadline: nullishText,
  waiting_label: nullishText,
  sample_data: flag,
  factors: texts,
  action: z.object({ label: text, path: text }).nullish(),
  current_stage: nullishText,
  next_step: nullishText,
  automation_note: nullishText,
  plan: texts,
  evidence: texts,
  can_snooze: flag,
  can_dismiss: flag,
  ai_home_path: text,
});
export type FocusItem = z.infer<typeof FocusItem>;

export const FocusAnswer = z.object({ items: listOf(FocusItem), web_path: text });
export type FocusAnswer = z.infer<typeof FocusAnswer>;

/**
 * `start` and `end` are checked as texts, not as dates, so a text that is no valid time passes the
 * schema.
 */
export const ScheduleEvent = z.object({
  /** Identifies the event. If it is in several calendars, it has the same key in each. */
  key: text,
  event_id: nullishText,
  occurrence_id: nullishText,
  title: text,
  start: text,
  end: text,
  all_day: flag,
  source: text,
  source_label: nullishText,
  location: nullishText,
  web_path: nullishText,
  join_url: nullishText,
  host_name: nullishText,
  response: nullishText,
  can_respond: nullishFlag,
  notes: z
    .object({ calendar_event_id: text, calendar_provider: nullishText, meeting_id: nullishNumberOrText })
    .nullish(),
});
export type ScheduleEvent = z.infer<typeof ScheduleEvent>;

/**
 * Unlike in `ScheduleEvent`, the IDs may be numbers or texts. Compare them in one form, since 12
 * and "12" are not equal in JavaScript.
 */
export const ScheduleInvite = z.object({
  id: numberOrText,
  event_id: numberOrText,
  occurrence_id: nullishNumberOrText,
  title: text,
  start_utc: nullishText,
  end_utc: nullishText,
  all_day: nullishFlag,
  join_url: nullishText,
  rsvp_state: nullishText,
  url: nullishText,
  host_name: nullishText,
});
export type ScheduleInvite = z.infer<typeof ScheduleInvite>;

/**
 * The answer for both `schedule` and `connected`. If `next_day_first` doesn't fit its schema,
 * `catch(null)` treats it as missing, so that one faulty event of the next day doesn't cost the
 * user the whole schedule.
 */
export const ScheduleAnswer = z.object({
  /** For example 2024-09-06. */
  date: text,
  time_zone: text,
  connected: flag,
  events: listOf(ScheduleEvent),
  next_day_first: ScheduleEvent.nullish().catch(null),
  invites: z.object({ total: number, items: listOf(ScheduleInvite) }).nullish(),
  rsvp: z.object({ states: texts, require_decline_reason: flag }).nullish(),
  has_connected_calendar: nullishFlag,
  integrations_path: nullishText,
  web_path: nullishText,
  degraded: texts,
  team_out: z
    .object({
      people: listOf(
        z.object({ user_id: number, name: text, photo: nullishText, label: nullishText, leave_type: nullishText }),
      ),
      total: number,
    })
    .nullish(),
});
export type ScheduleAnswer = z.infer<typeof ScheduleAnswer>;
/**
 * Without null and undefined, for code that has already checked that the answer contains this
 * part.
 */
export type TeamOut = NonNullable<ScheduleAnswer['team_out']>;

/**
 * A faulty `next_approved` counts as missing, so the balances and the open requests are still
 * shown.
 */
const TimeOff = z.object({
  balances: listOf(z.object({ leave_type_id: number, name: text, available: number, unit: nullishText })),
  pending: listOf(
    z.object({ id: number, leave_type: nullishText, start_date: text, end_date: text, approver_name: nullishText }),
  ),
  next_approved: z.object({ leave_type: nullishText, start_date: text, end_date: text }).nullish().catch(null),
  /** The kinds of leave that the user can request. */
  types: listOf(
    z.object({
      id: number,
      name: text,
      half_day: nullishFlag,
      documentation_required: nullishFlag,
      documentation_threshold_days: nullishNumber,
    }),
  ),
  web_path: nullishText,
});
export type TimeOff = z.infer<typeof TimeOff>;
/**
 * The type of one element of `types`, so it follows each change of that schema.
 */
export type LeaveType = TimeOff['types'][number];

const Celebration = z.object({
  user_id: number,
  name: text,
  photo: nullishText,
  /** "birthday", or any other value for a work anniversary. */
  kind: text,
  years: nullishNumber,
});
export type Celebration = z.infer<typeof Celebration>;

/**
 * The parts don't depend on each other, and each may be null or missing. A `recognize` that
 * doesn't fit its schema becomes null and leaves the rest usable. `degraded` may be null here,
 * unlike in `ScheduleAnswer`, so check it before reading its length.
 */
export const YouAnswer = z.looseObject({
  time_off: TimeOff.nullish(),
  recognition: z
    .object({
      count: number,
      items: listOf(
        z.object({
          id: number,
          from_name: nullishText,
          from_photo: nullishText,
          message: nullishText,
          at: nullishText,
        }),
      ),
    })
    .nullish(),
  celebrations: z.object({ items: listOf(Celebration), more: nullishNumber }).nullish(),
  recognize: z
    .object({
      user_id: idOfEitherForm,
      name: text,
      photo: nullishText,
      reason: text,
      days_since: nullishNumber,
      anniversary_on: nullishText,
      years: nullishNumber,
    })
    .nullish()
    .catch(null),
  degraded: texts.nullish(),
});
export type YouAnswer = z.infer<typeof YouAnswer>;

/**
 * An ID is unique just together with its `subject_type`. Removing a reviewed row needs both, and
 * so does `homeService.stillAccurate`.
 */
export const ReviewItem = z.looseObject({
  subject_type: text,
  id: number,
  title: text,
  app_name: nullishText,
  container_name: nullishText,
  review_state: nullishText,
  due_at: nullishText,
  changed_at: nullishText,
  url: nullishText,
  can_mark: nullishFlag,
});
export type ReviewItem = z.infer<typeof ReviewItem>;

/**
 * `total` also counts items that were not sent: it can be 7 with two items in the list.
 */
export const ReviewAnswer = z.looseObject({ items: listOf(ReviewItem), total: number, web_path: nullishText });
export type ReviewAnswer = z.infer<typeof ReviewAnswer>;

/**
 * One schema for every kind of line. `kind` is the sole field that must be there, so code that
 * shows a line has to allow for a missing number, which is not the same as 0.
 */
export const WeekLine = z.looseObject({
  kind: text,
  count: nullishNumber,
  sent: nullishNumber,
  received: nullishNumber,
  conversations: nullishNumber,
  acknowledged: nullishNumber,
  of: nullishNumber,
  views: nullishNumber,
  viewers: nullishNumber,
  meetings: nullishNumber,
  noted: nullishNumber,
  action_items: nullishNumber,
  names: texts.nullish(),
  top: listOf(z.looseObject({ type: text, name: text })).nullish(),
  room_name: nullishText,
  title: nullishText,
});
export type WeekLine = z.infer<typeof WeekLine>;

/**
 * `state` is any text, so a state that the app doesn't know passes the schema and has to be
 * handled where it is shown.
 */
export const WeekAnswer = z.looseObject({
  state: text,
  company_enabled: flag,
  personal_enabled: flag,
  week_of: nullishText,
  shows_until: nullishText,
  lines: listOf(WeekLine),
});
export type WeekAnswer = z.infer<typeof WeekAnswer>;

/**
 * Both the message and its body may be missing, so reading the text takes two checks.
 */
export const ReminderItem = z.looseObject({
  id: number,
  remind_at: nullishText,
  state: nullishText,
  room_id: nullishNumberOrText,
  message_id: nullishNumber,
  delivered_at: nullishText,
  available: nullishFlag,
  message: z.looseObject({ body: nullishText }).nullish(),
});
export type ReminderItem = z.infer<typeof ReminderItem>;

export const RemindersAnswer = z.looseObject({ reminders: listOf(ReminderItem), has_more: nullishFlag });
export type RemindersAnswer = z.infer<typeof RemindersAnswer>;

/** The user's action items from all notes. */
export interface ActionsAnswer {
  /**
   * Already typed by the notepad's service, which is why there is no schema for it here.
   */
  items: NotepadActionItem[];
}

/**
 * The count of open decisions is flat here (`to_decide_count`), but nested in `WaitingOnYou`
 * (`to_decide.count`). Without these counts, the slice lowers its own by one, for example from 9
 * to 8.
 */
export const DecideAnswer = z.object({
  waiting_on_you: z.object({ count: number, to_decide_count: number }).nullish(),
});
export type DecideAnswer = z.infer<typeof DecideAnswer>;
/** The server's count of the rows that are still waiting for the user after a decision. */
export type DecisionCounts = NonNullable<DecideAnswer['waiting_on_you']>;

export const StillAccurateAnswer = z.looseObject({ next_review_at: nullishText });
export const WeekPreferenceAnswer = z.looseObject({ personal_enabled: flag });

/**
 * Sent to the server as it stands, under `leave_request`. The field names are therefore those of
 * the server and can't be renamed here alone.
 */
export interface LeaveRequest {
  leave_type_id: number;
  /** For example 2024-09-06. */
  start_date: string;
  end_date: string;
  half_day: boolean;
  /**
   * Optional even when `half_day` is true, so the compiler doesn't notice when it is left out.
   */
  half_day_period?: 'morning' | 'afternoon';
  notes?: string;
}
