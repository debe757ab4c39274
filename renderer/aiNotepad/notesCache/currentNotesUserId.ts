import { AppNav } from '../../foundation/session/AppNav';
import type { RootState } from '../../foundation/store/store';

const known = (id: unknown) => {
  const text = String(id ?? '').trim();
  return ['', 'null', 'undefined'].includes(text) ? null : text;
};

/**
 * Identifies the owner of stored notes by user ID and company, because user IDs are only unique within a company. Null
 * while nobody is signed in.
 */
export function currentNotesUserId({ auth }: Pick<RootState, 'auth'>): string | null {
  const { UserID, Domain } = AppNav.Get();
  const id = known(UserID) ?? known(auth.currentUserId);
  // Replaces the colon before the domain's port, because a colon ends the user ID in database keys.
  return id && (Domain ? `${id}@${Domain.replaceAll(':', '_')}` : id);
}
