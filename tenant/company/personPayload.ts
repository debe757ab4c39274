import type { Company } from './Company';
import { ownPhotos } from './ownPhotos';
import type { Person } from './records';

/**
 * Unix time in seconds. Clients add this version to the URLs of all portraits, but ignore it in their image cache. So a
 * higher version doesn't replace portraits that they have already stored.
 */
const PORTRAITS_DRAWN_AT = 1_767_225_600;

export function avatarOf(company: Company, person: Person): { url: string | null; updatedAt: number | null } {
  const own = ownPhotos(company).get(person);
  // Each photo has its own URL, because clients cache images by URL and ignore the query.
  if (own) return { url: `${company.address}/avatars/${person.id}-${own.updatedAt}.png`, updatedAt: own.updatedAt };
  return person.portrait
    ? { url: `${company.address}/avatars/${person.id}.png`, updatedAt: PORTRAITS_DRAWN_AT }
    : { url: null, updatedAt: null };
}

export function personPayload(company: Company, person: Person) {
  const [firstName = '', ...rest] = person.name.split(' ');
  const avatar = avatarOf(company, person);
  return {
    id: person.id,
    email: person.email,
    name: person.name,
    full_name: person.name,
    first_name: firstName,
    last_name: rest.join(' '),
    avatar_url: avatar.url,
    avatar_updated_at: avatar.updatedAt,
    user_mention: person.email,
    user_type: 'E',
    time_zone_iana: person.timeZone,
  };
}

export function statusPayload(company: Company, person: Person) {
  const { status } = person;
  if (!status) return null;
  const isCurrent = status.expiresAt === null || status.expiresAt > company.now();
  const isQuiet = status.dndUntil !== null && status.dndUntil > company.now();
  if (!isCurrent && !isQuiet) return null;
  return {
    emoji: isCurrent ? status.emoji : null,
    text: isCurrent ? status.text : null,
    expires_at: isoTime(status.expiresAt),
    dnd: isQuiet,
    dnd_until: isQuiet ? isoTime(status.dndUntil) : null,
    out_of_office: false,
    updated_at: isoTime(status.updatedAt),
  };
}

export function isoTime(at: number): string;
export function isoTime(at: number | null): string | null;
export function isoTime(at: number | null): string | null {
  return at === null ? null : new Date(at).toISOString();
}
