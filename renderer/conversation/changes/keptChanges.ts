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
  /** The new text, in which mentions have the form `@[Ann](mention:5)`. Null for a deletion. */
  body: z.string().nullable(),
  /**
   * The earlier texts of the message. Empty when they are unknown. Otherwise, the edit is sent again after a restart
   * only if the message still has one of them.
   */
  before: z.array(text),
  at: z.number(),
});
export type KeptChange = z.infer<typeof KeptChange>;

const { all, read, keep } = keptEntries('messageChanges', KeptChange, MOST_CHANGES);
const placeOf = ({ roomId, serverId }: Pick<KeptChange, 'roomId' | 'serverId'>) => `${roomId}:${serverId}`;

export const keptChanges = (): KeptChange[] => all(keptAccount() ?? '');

export function forgetChange(change: KeptChange): void {
  const account = keptAccount() ?? '';
  // If the user has changed the message again, the newer change must stay saved.
  if (read(account, placeOf(change))?.at === change.at) keep(account, placeOf(change), null);
}

/**
 * Runs an edit or a deletion, and saves it until the server has responded. If the app closes before that,
 * `resumeChanges` sends the change again after the next start.
 */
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
