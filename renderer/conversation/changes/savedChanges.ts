import { z } from 'zod';
import { currentAccountKey } from '../../composer/unsent/composerDb';
import { savedEntries } from '../../foundation/session/savedEntries';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { text } from '../../server/apiSchemas/schemaParts';

const MOST_CHANGES = 500;

const changeSchema = z.object({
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
export type SavedChange = z.infer<typeof changeSchema>;

const { all, read, keep } = savedEntries('messageChanges', changeSchema, MOST_CHANGES);
const placeOf = ({ roomId, serverId }: Pick<SavedChange, 'roomId' | 'serverId'>) => `${roomId}:${serverId}`;

export const savedChanges = (): SavedChange[] => all(currentAccountKey() ?? '');

export function deleteSavedChange(change: SavedChange): void {
  const account = currentAccountKey() ?? '';
  // If the user has changed the message again, the newer change must stay saved.
  if (read(account, placeOf(change))?.at === change.at) keep(account, placeOf(change), null);
}

/**
 * Runs an edit or a deletion, and saves it until the server has responded. If the app closes before that,
 * `resumeChanges` sends the change again after the next start.
 */
export const saveUntilConfirmed =
  (wanted: Omit<SavedChange, 'at'>, make: AppThunk<Promise<boolean>>): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const account = currentAccountKey();
    const earlier = account ? read(account, placeOf(wanted)) : null;
    const isUnknown = earlier?.before.length === 0 || wanted.before.length === 0;
    const before = isUnknown ? [] : [...(earlier?.before ?? []), ...wanted.before];
    const change = { ...wanted, before, at: Date.now() };
    if (account) keep(account, placeOf(change), change);
    const stillSignedIn = whileSignedIn(getState);
    const isMade = await dispatch(make);
    if (stillSignedIn()) deleteSavedChange(change);
    return isMade;
  };
