import type { Person } from '../server/chatAdapters/records';

type Incoming = Partial<Person> & { has_default_photo?: unknown; image_url?: unknown };

/** Some answers know only the default picture of a person whose real one is known already. */
export function keepRealPhoto(old: Incoming, incoming: Incoming): Partial<Person> {
  if (!old.photo || !('photo' in incoming) || old.hasDefaultImage === true) return {};
  const isReal = incoming.photo && incoming.hasDefaultImage !== true && incoming.has_default_photo !== true;
  if (isReal) return {};
  const others = ['imageUrl', 'image_url', 'has_default_photo'].filter((name) => name in old);
  return {
    photo: old.photo,
    hasDefaultImage: old.hasDefaultImage,
    ...Object.fromEntries(others.map((name) => [name, old[name as keyof Incoming]])),
  };
}

/** The directory knows nothing of some people's presence; the push connection may. */
export function keepKnownPresence(old: Partial<Person>, incoming: Partial<Person>): Partial<Person> {
  if (incoming.onlineState || !old.onlineState) return {};
  return { onlineState: old.onlineState, presenceId: old.presenceId ?? 0, isDnd: old.isDnd ?? false };
}
