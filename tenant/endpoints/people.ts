/*
 * Serves the directory of colleagues and the status that people show to each other. The directory
 * and the search filter the same list of active people with the same matching, but only the
 * directory sorts and pages it. Changing or clearing a status first replaces `me.status` and then
 * sends an event to everyone who shares a room with that person. The event carries no status, so
 * clients have to fetch it through the statuses endpoint.
 */
import { z } from 'zod';
import { foldName } from '../../common/foldName';
import { notifyPerson } from '../chat/events';
import type { Company } from '../company/Company';
import { namedTime } from '../company/namedTime';
import { isoTime, personPayload, statusPayload } from '../company/personPayload';
import type { Person } from '../company/records';
import { idList, pageNumber, pageOf, perPage, text } from '../http/fields';
import { refuse } from '../http/refuse';
import { route } from '../http/route';
import { presenceOf } from '../presence/presence';

const colleaguePayload = (company: Company, person: Person) => ({
  ...personPayload(company, person),
  title: person.title,
  designation: person.title,
  presence_state: presenceOf(company, person),
});

/**
 * The three fields are joined before folding, so a query may run from the end of one field into
 * the next. Query and fields go through the same folding, without which they wouldn't be
 * comparable.
 */
const matches = (person: Person, query: string) =>
  foldName(`${person.name} ${person.email} ${person.title}`).includes(foldName(query.trim()));

const names = new Intl.Collator('en');

/** Sorts by name, or by the time of the last status change if `sortBy` is "updated_at". */
const order = (sortBy: string | undefined) => (one: Person, other: Person) =>
  (sortBy === 'updated_at' ? (one.status?.updatedAt ?? 0) - (other.status?.updatedAt ?? 0) : 0) ||
  names.compare(one.name, other.name);

/**
 * Collects the recipients in a Set of Person objects, so that somebody who shares three rooms with
 * `me` gets one event instead of three. `me` is added explicitly, because a person without rooms
 * may have other clients that need the news.
 */
function tellOfStatus(company: Company, me: Person): void {
  const rooms = [...company.rooms.values()].filter((room) => room.members.has(me.id));
  const people = new Set([me, ...rooms.flatMap((room) => [...room.members.values()].map(({ person }) => person))]);
  const change = { user_id: me.id, updated_at: isoTime(company.now()) };
  for (const person of people) notifyPerson(company, person, 'status:changed', change);
}

/**
 * Only deactivated people are left out. Somebody with another value in `refusal` still appears in
 * the directory and the search.
 */
const activePeople = (company: Company) =>
  [...company.people.values()].filter((person) => person.refusal !== 'deactivated');

const statusBody = z.strictObject({
  emoji: text.optional(),
  text: text.optional(),
  clear_after: text.optional(),
  expires_at: z.iso.datetime({ offset: true }).optional(),
  dnd_for: text.optional(),
  dnd_until: z.iso.datetime({ offset: true }).optional(),
});

/**
 * An exact time wins over a named choice. If neither is given, the choice is "never". Named
 * choices are worked out in the person's own time zone.
 */
const endOf = (company: Company, { timeZone }: Person, choice?: string, until?: string): number | null =>
  until ? Date.parse(until) : namedTime(choice ?? 'never', company.now(), timeZone);

const statusResponse = (company: Company, person: Person) => ({ status: statusPayload(company, person) });

export const people = [
  route(
    'GET /api/v1/users',
    {
      query: z.strictObject({
        page: pageNumber,
        per_page: perPage(50),
        search: text.default(''),
        sort_by: text.optional(),
        sort_order: z.enum(['asc', 'desc']).default('asc'),
      }),
    },
    ({ company, query }) => {
      // filter returns a new array, so sorting and reversing it in place doesn't touch the
      // company's data.
      const found = activePeople(company).filter((person) => matches(person, query.search));
      found.sort(order(query.sort_by));
      // Reversing also flips the name order among equal times. With "updated_at", people without a
      // status count as 0, so they come first when ascending and last when descending.
      if (query.sort_order === 'desc') found.reverse();
      // The totals are taken from the whole result, not from the page: 51 matches at 50 per page
      // give 2 pages.
      const { items, hasMore } = pageOf(found, query.page, query.per_page);
      return {
        users: items.map((person) => colleaguePayload(company, person)),
        meta: {
          current_page: query.page,
          per_page: query.per_page,
          total_count: found.length,
          total_pages: Math.ceil(found.length / query.per_page),
          has_more: hasMore,
        },
      };
    },
  ),

  route('GET /api/v1/users/:user/profile', {}, ({ company, params }) => {
    // A parameter that isn't a number becomes NaN, which finds nobody and so ends in the same 404
    // as an unknown id.
    const person = company.people.get(Number(params.user));
    if (!person) return refuse(404, 'user_not_found', 'There is no such person.');
    return { user: colleaguePayload(company, person) };
  }),

  route(
    'GET /api/v1/chat/users/search',
    { query: z.strictObject({ q: text.default(''), chat_users: text.optional(), exclude_ids: idList.optional() }) },
    ({ company, me, query }) => ({
      results: activePeople(company)
        .filter((person) => person !== me && !query.exclude_ids?.includes(person.id) && matches(person, query.q))
        .map((person) => ({ ...personPayload(company, person), text: person.name, detail: person.title })),
      pagination: { more: false },
    }),
  ),

  route('GET /api/v1/chat/users/statuses', { query: z.strictObject({ ids: idList }) }, ({ company, query }) => ({
    statuses: query.ids.flatMap((userId) => {
      // Unknown ids and people without a status are left out, so the answer may be shorter than
      // the list of ids and can't be matched by position.
      const person = company.people.get(userId);
      const status = person && statusPayload(company, person);
      return status ? [{ user_id: userId, ...status }] : [];
    }),
  })),

  route('GET /api/v1/chat/status', {}, ({ company, me }) => statusResponse(company, me)),

  route('PUT /api/v1/chat/status', { body: statusBody }, ({ company, me, body }) => {
    const old = me.status;
    // Emoji, text and expiry are replaced together, and so are the two quiet-time fields; a group
    // that isn't mentioned keeps its old values. Sending only an emoji therefore clears the text
    // and sets a new expiry, but leaves `dndUntil` alone. An empty string counts as mentioned and
    // is stored as null.
    const setsText = body.emoji !== undefined || body.text !== undefined;
    const setsQuiet = body.dnd_for !== undefined || body.dnd_until !== undefined;
    me.status = {
      emoji: setsText ? body.emoji || null : (old?.emoji ?? null),
      text: setsText ? body.text || null : (old?.text ?? null),
      expiresAt: setsText ? endOf(company, me, body.clear_after, body.expires_at) : (old?.expiresAt ?? null),
      dndUntil: setsQuiet ? endOf(company, me, body.dnd_for, body.dnd_until) : (old?.dndUntil ?? null),
      updatedAt: company.now(),
    };
    tellOfStatus(company, me);
    return statusResponse(company, me);
  }),

  route('DELETE /api/v1/chat/status', {}, ({ company, me }) => {
    me.status = null;
    tellOfStatus(company, me);
    return { status: null };
  }),
];
