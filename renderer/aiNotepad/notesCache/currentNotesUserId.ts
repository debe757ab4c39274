import { AppNav } from '../../foundation/session/AppNav';
import type { RootState } from '../../foundation/store/store';

const known = (id: unknown) => {
  const text = String(id ?? '').trim();
  return ['', 'null', 'undefined'].includes(text) ? null : text;
};

/**
 * Whose notes are kept on this device: the person's id with their company, since two companies number their people alike.
 * Null while nobody is signed in.
 */
export function currentNotesUserId({ auth }: Pick<RootState, 'auth'>): string | null {
  const { UserID, Domain } = AppNav.Get();
  const id = known(UserID) ?? known(auth.currentUserId);
  // A port would part the key of a row.
  return id && (Domain ? `${id}@${Domain.replaceAll(':', '_')}` : id);
}
