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

/** The rooms from which members can be imported. `others` is the number of a room's members without the user. */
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
  /** The values in the imported row, before the server has searched for the person. */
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
  /** Set when several people match the imported row, or when a single match is uncertain. The user then chooses. */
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

/** The people in an imported list, and the new or existing room to which they would be added. */
export const memberImportPreviewSchema = z.looseObject({
  rows: z.array(memberImportRowSchema),
  counts: z.record(text, number).optional(),
  /** True when the imported list had more than `max_people` rows. The server has ignored the rest. */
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
