/*
 * Translates action items between the server's field names and those used in the app, in both
 * directions. On the way in, `toActionItem` fills both names of a field from whichever one
 * arrived, so that readers can use either. On the way out, `toActionItemPatch` accepts either name
 * but writes just one of them. The functions return new objects and leave their input unchanged.
 * They don't run the schema, which describes the shape and supplies the type.
 */
import { z } from 'zod';
import { isRecord } from '../../../common/isRecord';
import {
  nullishNumberOrText,
  nullishText,
  numberOrText,
  optionalFlag,
  optionalNumberOrText,
  optionalText,
  text,
} from '../../server/apiSchemas/schemaParts';
import type { RecordOf } from './RecordOf';

/**
 * The schema, the type and the check in `toActionItemPatch` all derive from this list, so a kind
 * added here is accepted by all three.
 */
const commitmentKinds = ['hard', 'soft', 'decision', 'fyi'] as const;
type CommitmentKind = (typeof commitmentKinds)[number];
const commitmentKind = z.enum(commitmentKinds).nullish();

/** An action item. Older and newer servers use different names for some fields, so `toActionItem` sets both. */
export const NotepadActionItem = z.looseObject({
  id: text,
  meeting_id: optionalText,
  title: optionalText,
  text: optionalText,
  assignee: z
    .looseObject({
      user_id: optionalNumberOrText,
      id: optionalNumberOrText,
      name: optionalText,
      initials: optionalText,
      color: optionalText,
      avatar_url: nullishText,
    })
    .nullish(),
  due_date: nullishText,
  due_at: nullishText,
  due_label: nullishText,
  done: optionalFlag,
  completed_at: nullishText,
  status: z.enum(['pending', 'completed']).optional(),
  origin: z.enum(['ai', 'manual']).optional(),
  commitment_type: commitmentKind,
  kind: commitmentKind,
  task_link: nullishText,
  /** The task that was created from the action item. */
  task: z.looseObject({ id: numberOrText, status: nullishText, assignee_user_id: nullishNumberOrText }).nullish(),
  task_offered: optionalFlag,
  /**
   * Set in some push events, and in the list of all the user's action items, because these come from different
   * meetings.
   */
  meeting: z
    .looseObject({
      id: text,
      title: nullishText,
      status: optionalText,
      date_label: optionalText,
      occurred_at: optionalText,
      can_open: optionalFlag,
      customer_name: nullishText,
    })
    .nullish(),
  created_at: optionalText,
  updated_at: optionalText,
});
export type NotepadActionItem = RecordOf<typeof NotepadActionItem>;

type Fields = Record<string, unknown>;

/** Copies only fields that are set. */
function pick(record: Fields, names: readonly string[]): Fields {
  // Null counts as set and is copied. Only undefined is left out.
  return Object.fromEntries(names.filter((name) => record[name] !== undefined).map((name) => [name, record[name]]));
}

/**
 * Turns a numeric ID into text, for example 12 into "12", but keeps a missing one from becoming
 * the text "null" or "undefined".
 */
const idText = (value: unknown) => (value == null ? undefined : String(value));

function toAssignee(value: unknown): unknown {
  if (!isRecord(value)) return value;
  // Either ID stands in for the other: `{ id: 5 }` gets `user_id` 5 as well. Fields not named here
  // are dropped, and an empty avatar address becomes null.
  return {
    ...pick(value, ['name', 'initials', 'color']),
    user_id: value.user_id ?? value.id,
    id: value.id ?? value.user_id,
    avatar_url: value.avatar_url || null,
  };
}

function toMeetingOfItem(value: unknown): unknown {
  // Null, or a meeting without an ID, is passed on as it came.
  if (!isRecord(value) || value.id == null) return value;
  return {
    id: String(value.id),
    ...pick(value, ['title', 'status', 'date_label', 'occurred_at']),
    ...(typeof value.can_open === 'boolean' && { can_open: value.can_open }),
    ...(value.customer_name ? { customer_name: value.customer_name } : {}),
  };
}

/** Converts an action item from the server, whichever field names it uses. */
export function toActionItem(value: unknown): NotepadActionItem {
  // A value that isn't an object is treated as an empty item, and the result then has no ID.
  // `toActionItems` filters such values out beforehand.
  const item: Fields = isRecord(value) ? value : {};
  // Falls back only when `title` is null or undefined, so an empty title still wins over `text`.
  const title = item.title ?? item.text;
  const dueDate = item.due_date ?? item.due_at ?? null;
  const commitment = item.commitment_type ?? item.kind ?? null;
  // The server's other fields are spread first, so that the converted values below replace them.
  const made: Fields = {
    ...item,
    id: idText(item.id) ?? item.id,
    meeting_id: idText(item.meeting_id),
    title,
    text: title,
    due_date: dueDate,
    due_at: dueDate,
    due_label: item.due_label ?? null,
    completed_at: item.completed_at ?? null,
    commitment_type: commitment,
    kind: commitment,
    assignee: toAssignee(item.assignee),
    meeting: toMeetingOfItem(item.meeting),
  };
  // Removes the keys whose value came out undefined, such as `meeting_id` when the server sent
  // null. Keys set to null stay.
  return pick(made, Object.keys(made)) as NotepadActionItem;
}

/** Skips items without an ID, because they can't be changed. */
export const toActionItems = (list: readonly unknown[]): NotepadActionItem[] =>
  list.filter((item) => isRecord(item) && item.id != null).map(toActionItem);

/** Request body for a new or changed action item. */
interface ActionItemPatch {
  title?: string;
  /**
   * Null removes the date, while a missing field leaves it out of the request.
   */
  due_date?: string | null;
  assignee_user_id?: number | null;
  commitment_type?: CommitmentKind;
  done?: boolean;
}

/** Changes to an action item, with the field names of older or newer servers. */
export interface ActionItemChanges {
  title?: string;
  text?: string;
  due_date?: string | null;
  due_at?: string | null;
  assignee_user_id?: number | string | null;
  assignee_id?: number | string | null;
  commitment_type?: string | null;
  kind?: string | null;
  done?: boolean;
}

/**
 * Builds the request from the fields that are present, so an empty set of changes gives an empty
 * patch.
 */
export function toActionItemPatch(changes: ActionItemChanges): ActionItemPatch {
  const patch: ActionItemPatch = {};
  const title = changes.title ?? changes.text;
  if (typeof title === 'string') patch.title = title;
  // Tests for the key and not the value, because null is a real change here. If both names are
  // present, `due_date` wins even when it is null.
  if ('due_date' in changes || 'due_at' in changes) {
    const due = 'due_date' in changes ? changes.due_date : changes.due_at;
    patch.due_date = due == null ? null : String(due);
  }
  if ('assignee_user_id' in changes || 'assignee_id' in changes) {
    const assignee = 'assignee_user_id' in changes ? changes.assignee_user_id : changes.assignee_id;
    // The server field takes a number, so an ID given as text is converted: "12" becomes 12. Null
    // takes the assignee away.
    patch.assignee_user_id = assignee == null ? null : Number(assignee);
  }
  const commitment = (changes.commitment_type ?? changes.kind) as CommitmentKind;
  // The cast above checks nothing. This test does, so null or an unknown word is left out of the
  // patch.
  if (commitmentKinds.includes(commitment)) patch.commitment_type = commitment;
  // Checks the type because false must be sent too: it reopens a finished item.
  if (typeof changes.done === 'boolean') patch.done = changes.done;
  return patch;
}
