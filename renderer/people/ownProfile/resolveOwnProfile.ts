/*
 * Builds the profile field by field from the record, then `bootstrap`, then `auth`; the first
 * non-empty value wins. A record with both name and photo is returned as the same object.
 */
import type { BootstrapUser } from '../../bootstrap/bootstrapRecords';
import type { Person } from '../../server/chatAdapters/records';

interface Sources {
  record: Partial<Person> | null | undefined;
  bootstrap: Pick<BootstrapUser, 'id' | 'name' | 'firstName' | 'avatarUrl'> | null;
  auth: { id: number | string; name: string; image: string };
}

/** Returns the user's profile. Until the full record has loaded, the name and photo come from other sources. */
export function resolveOwnProfile({ record, bootstrap, auth }: Sources): Partial<Person> | null {
  const known = record && Object.keys(record).length > 0 ? record : null;
  if (known?.name && known.photo) return known;
  const name = known?.name || bootstrap?.name || auth.name || '';
  const photo = known?.photo || bootstrap?.avatarUrl || auth.image || '';
  if (!known && !name && !photo) return null;
  const id = Number(known?.id || bootstrap?.id || auth.id);
  // The first name from `bootstrap` is used only while the record has no name, so that the two
  // can't contradict each other.
  const userFirstName = known?.userFirstName || (known?.name ? null : bootstrap?.firstName);
  return { ...known, ...(id ? { id } : {}), name, photo, ...(userFirstName ? { userFirstName } : {}) };
}
