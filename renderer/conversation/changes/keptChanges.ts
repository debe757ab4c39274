import { z } from 'zod';
import { keptAccount } from '../../composer/kept/keptDb';
import { keptEntries } from '../../foundation/session/keptEntries';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { text } from '../../server/apiSchemas/schemaParts';

const MOST_CHANGES = 500;

const KeptChange = z.object({
  roomId: z.number(),
  serverId: z.number(),
  /** The new words, in mention markup; null deletes the message. */
  body: z.string().nullable(),
  /** What the message may say on the server by now: a correction of other words is void. Empty when nobody knows. */
  before: z.array(text),
  at: z.number(),
});
export type KeptChange = z.infer<typeof KeptChange>;

const { all, read, keep } = keptEntries('messageChanges', KeptChange, MOST_CHANGES);
const placeOf = ({ roomId, serverId }: Pick<KeptChange, 'roomId' | 'serverId'>) => `${roomId}:${serverId}`;

export const keptChanges = (): KeptChange[] => all(keptAccount() ?? '');

export function forgetChange(change: KeptChange): void {
  const account = keptAccount() ?? '';
  // The message may have been changed once more meanwhile.
  if (read(account, placeOf(change))?.at === change.at) keep(account, placeOf(change), null);
}

/** Makes a correction or a deletion that the person has confirmed. It outlives the page until the server has said what it is. */
export const whileKept =
  (wanted: Omit<KeptChange, 'at'>, make: AppThunk<Promise<boolean>>): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const account = keptAccount();
    const earlier = account ? read(account, placeOf(wanted)) : null;
    const isUnknown = earlier?.before.length === 0 || wanted.before.length === 0;
    const before = isUnknown ? [] : [...(earlier?.before ?? []), ...wanted.before];
    const change = { ...wanted, before, at: Date.now() };
    if (account) keep(account, placeOf(change), change);
    const stillSignedIn = whileSignedIn(getState);
    const isMade = await dispatch(make);
    if (stillSignedIn()) forgetChange(change);
    return isMade;
  };
