import { z } from 'zod';
import {
  listOf,
  nullishText,
  numberOrText,
  optionalFlag,
  optionalText,
  text,
} from '../../server/apiSchemas/schemaParts';
import type { RecordOf } from './RecordOf';

/** A customer account that a meeting can belong to. */
export const CrmAccount = z.looseObject({ id: numberOrText, name: nullishText });
export type CrmAccount = RecordOf<typeof CrmAccount>;

export const LinkableAccount = CrmAccount.extend({
  domain: nullishText,
  /** True when the user is responsible for this account. */
  mine: optionalFlag,
});
export type LinkableAccount = RecordOf<typeof LinkableAccount>;

export const linkableAccountsResponse = z.looseObject({ accounts: listOf(LinkableAccount) });

/** A meeting that was logged as an activity of a customer account. */
export const CrmActivity = z.looseObject({
  id: numberOrText,
  url: text,
  account: CrmAccount.nullish(),
  activity_type: optionalText,
  type_label: optionalText,
  occurred_at: nullishText,
  logged_at: nullishText,
});
export type CrmActivity = RecordOf<typeof CrmActivity>;

export const ActivityLogResult = z.looseObject({
  activity: CrmActivity,
  already_logged: optionalFlag,
  message: optionalText,
});
export type ActivityLogResult = RecordOf<typeof ActivityLogResult>;
