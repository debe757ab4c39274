import type { Person } from '../server/chatAdapters/records';

type Incoming = Partial<Person> & { has_default_photo?: unknown; image_url?: unknown };

/** Returns the old photo if the new one is empty or a default image. */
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

/** Returns the old presence if the new data has none. The directory doesn't know everyone's presence. */
export function keepKnownPresence(old: Partial<Person>, incoming: Partial<Person>): Partial<Person> {
  if (incoming.onlineState || !old.onlineState) return {};
  return { onlineState: old.onlineState, presenceId: old.presenceId ?? 0, isDnd: old.isDnd ?? false };
}
