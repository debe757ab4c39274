import { z } from 'zod';
import {
  nullishNumber,
  nullishNumberOrText,
  nullishText,
  number,
  numberOrText,
  optionalFlag,
  optionalNumber,
  text,
} from './schemaParts';

export const importPersonSchema = z.looseObject({
  id: numberOrText,
  name: nullishText,
  detail: nullishText,
});

/** The rooms to import members from; `others` counts their members besides the person. */
export const memberImportSourcesSchema = z.looseObject({
  rooms: z.array(
    z.looseObject({
      id: numberOrText,
      kind: nullishText,
      title: nullishText,
      others: optionalNumber,
    }),
  ),
  truncated: optionalFlag,
});

const candidateSchema = importPersonSchema.extend({
  available: optionalFlag,
  hinted: optionalFlag,
  reason_code: nullishText,
  reason: nullishText,
});

export const memberImportRowSchema = z.looseObject({
  index: optionalNumber,
  status: text,
  /** What the row said, before anybody was looked up. */
  given: z
    .looseObject({
      name: nullishText,
      email: nullishText,
      employee_id: nullishText,
      job_title: nullishText,
      department: nullishText,
      location: nullishText,
      list: nullishText,
    })
    .nullish(),
  match: nullishText,
  person: importPersonSchema.nullish(),
  /** The people to choose from when several fit. */
  candidates: z.array(candidateSchema).nullish(),
  reason_code: nullishText,
  reason: nullishText,
});

const carriedSettingSchema = z.looseObject({
  key: nullishText,
  code: nullishText,
  label: nullishText,
  value: nullishText,
  setting: nullishText,
  choice: nullishText,
});

const settingsSchema = z.looseObject({
  values: z.record(text, text).nullish(),
  carried: z.array(carriedSettingSchema).nullish(),
  not_carried: z.array(z.looseObject({ label: nullishText, value: nullishText, reason: nullishText })).nullish(),
});

/** What an import would add and create. */
export const memberImportPreviewSchema = z.looseObject({
  rows: z.array(memberImportRowSchema),
  counts: z.record(text, number).optional(),
  /** More than `max_people` rows were given, and the rest cut off. */
  truncated: optionalFlag,
  max_people: optionalNumber,
  email_shown: optionalFlag,
  lists: z.array(z.looseObject({ name: nullishText, count: optionalNumber })).nullish(),
  list: z
    .looseObject({
      name: nullishText,
      channel_name: nullishText,
      channel_name_error: nullishText,
      description: nullishText,
      visibility: nullishText,
      source: nullishText,
      copied_from: nullishText,
    })
    .nullish(),
  settings: settingsSchema.nullish(),
  photo: z
    .looseObject({
      status: text,
      signed_id: nullishText,
      url: nullishText,
      host: nullishText,
      reason: nullishText,
      looks_default: optionalFlag,
    })
    .nullish(),
  conversation: z
    .looseObject({
      for: nullishText,
      room_id: nullishNumberOrText,
      room_type: nullishText,
      member_count: nullishNumber,
      group_member_limit: nullishNumber,
      over_limit_if_all_added: optionalFlag,
      can_create_channels: optionalFlag,
    })
    .nullish(),
});
