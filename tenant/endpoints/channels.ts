/*
 * Lists, searches, creates from groups, and changes the channels of a company. Routes that show
 * channels build on `channelsFor`, which hides private channels from people who aren't members,
 * and `findChannel` applies the same rule to a single id. Joining, archiving, restoring and
 * changing the visibility follow one order: check what is allowed, change the shared room object,
 * announce it with `notifyRoom`, and build the response from the changed room.
 */
import { z } from 'zod';
import { foldSpacedName } from '../../common/foldName';
import { changeRoom, checkChannelName, findPeople, peopleRules } from '../chat/changeRooms';
import { directoryGroups } from '../chat/directoryGroups';
import { notifyRoom } from '../chat/events';
import { addMember } from '../chat/makeRoom';
import { capabilities, roomPayload } from '../chat/roomPayload';
import { roomRoute } from '../chat/roomRoute';
import { findRoom, lastShown } from '../chat/rooms';
import { lookEmoji, suggestLook } from '../chat/suggestLook';
import type { Company } from '../company/Company';
import type { Person, Room } from '../company/records';
import { nonBlank, pageNumber, pageOf, text } from '../http/fields';
import { refuse } from '../http/refuse';
import { route } from '../http/route';
import { showActors } from '../presence/presence';

const PAGE_SIZE = 30;
const GROUPS_SHOWN = 5;
const SIMILAR_SHOWN = 3;

/**
 * Names sort from A to Z, while the other orders put the largest or latest first. The keys must
 * match the values that `sort` accepts in the directory route.
 */
const orders: Record<string, (one: Room, other: Room) => number> = {
  members: (one, other) => other.members.size - one.members.size,
  // A channel without a shown message counts as time 0 and so comes last.
  activity: (one, other) => (lastShown(other)?.createdAt ?? 0) - (lastShown(one)?.createdAt ?? 0),
  name: (one, other) => (one.name ?? '').localeCompare(other.name ?? ''),
  newest: (one, other) => other.createdAt - one.createdAt,
};

/**
 * Finds the channels a person may see: public ones and those they belong to. Archived channels are
 * included, so callers that don't want them must filter by `archivedAt`. A blank query matches
 * every visible channel.
 */
function channelsFor(company: Company, person: Person, query = ''): Room[] {
  const words = foldSpacedName(query.trim());
  return [...company.rooms.values()].filter(
    (room) =>
      room.kind === 'channel' &&
      !room.deleted &&
      (room.isPublic || room.members.has(person.id)) &&
      foldSpacedName(`${room.name ?? ''} ${room.topic ?? ''}`).includes(words),
  );
}

/** True when two channel names are similar, for example "shops" and "shop-news". */
function isSimilar(name: string | null, typed: string): boolean {
  // Splits at spaces, underscores and hyphens and drops words of one or two letters, which would
  // match too much: "hr_shop-news" gives "shop" and "news".
  const wordsOf = (text: string) =>
    text
      .toLowerCase()
      .split(/[\s_-]+/)
      .filter((word) => word.length > 2);
  const words = wordsOf(name ?? '');
  // One word must begin with the other, in either direction. "shops" begins with "shop", so
  // "shops" and "shop-news" are similar, but "workshop" and "shop" aren't. Without a typed word of
  // three letters, nothing is similar.
  return wordsOf(typed).some((each) => words.some((word) => word.startsWith(each) || each.startsWith(word)));
}

/**
 * Refuses rooms that are deleted, aren't channels, or are private and without this person, all
 * with the same 404. Archived channels pass, so joining has its own check for them.
 */
function findChannel(company: Company, id: string | undefined, person: Person): Room {
  const room = findRoom(company, id ?? '');
  if (!channelsFor(company, person).includes(room)) refuse(404, 'room_not_found', 'This channel can not be found.');
  return room;
}

/** Endpoints for the channel directory, for actions on channels, and for turning a group into a channel. */
export const channels = [
  route(
    'GET /api/v1/chat/channels',
    {
      query: z.strictObject({
        q: text.default(''),
        filter: z.enum(['all', 'mine', 'archived']).default('all'),
        sort: z.enum(['members', 'activity', 'name', 'newest']).default('members'),
        page: pageNumber,
      }),
    },
    ({ company, me, query }) => {
      // The search comes before the split into lists, so all three counts in `meta` refer to the
      // search, whichever filter is chosen.
      const found = channelsFor(company, me, query.q);
      const current = found.filter((room) => room.archivedAt === null);
      const lists = {
        all: current,
        mine: current.filter((room) => room.members.has(me.id)),
        archived: found.filter((room) => room.archivedAt !== null),
      };
      // `toSorted` returns a copy and leaves the lists as they are.
      const { items, hasMore } = pageOf(lists[query.filter].toSorted(orders[query.sort]), query.page, PAGE_SIZE);
      return {
        channels: items.map((room) => roomPayload(company, room, me)),
        meta: {
          counts: { all: lists.all.length, mine: lists.mine.length, archived: lists.archived.length },
          filter: query.filter,
          sort: query.sort,
          q: query.q,
          page: query.page,
          per_page: PAGE_SIZE,
          has_more: hasMore,
        },
      };
    },
  ),

  route('GET /api/v1/chat/channels/similar', { query: z.strictObject({ q: text.default('') }) }, (call) => ({
    channels: channelsFor(call.company, call.me)
      .filter((room) => room.archivedAt === null && isSimilar(room.name, call.query.q))
      .slice(0, SIMILAR_SHOWN)
      .map((room) => roomPayload(call.company, room, call.me)),
  })),

  route('GET /api/v1/chat/channels/mentionable', { query: z.strictObject({ q: text.default('') }) }, (call) => ({
    channels: channelsFor(call.company, call.me, call.query.q).map((room) => ({
      id: room.id,
      name: room.name,
      is_private: !room.isPublic,
      joined: room.members.has(call.me.id),
      archived: room.archivedAt !== null,
    })),
  })),

  route('GET /api/v1/chat/channels/groups', { query: z.strictObject({ q: text.default('') }) }, (call) => {
    const wanted = call.query.q.trim().toLowerCase();
    const found = directoryGroups(call.company).filter(({ name }) => name.toLowerCase().includes(wanted));
    // `has_more` looks at the matches before the cut: six matches show five groups and give true,
    // while five give false.
    return { groups: found.slice(0, GROUPS_SHOWN), has_more: found.length > GROUPS_SHOWN };
  }),

  route(
    'GET /api/v1/chat/channels/avatar_suggestion',
    { query: z.strictObject({ name: text.optional(), topic: text.optional() }) },
    ({ query }) => {
      const avatar = suggestLook(query.name ?? '', query.topic);
      // The suggested emoji comes first. The set drops its second appearance if `lookEmoji`
      // contains it too, so the up to eight choices are all different.
      return { avatar, emoji_choices: [...new Set([avatar.emoji, ...lookEmoji])].slice(0, 8) };
    },
  ),

  route('GET /api/v1/chat/channels/:channel', {}, ({ company, me, params }) => ({
    channel: roomPayload(company, findChannel(company, params.channel, me), me),
  })),

  route('POST /api/v1/chat/channels/:channel/join', {}, ({ company, me, params }) => {
    // A private channel can't be joined this way, because `findChannel` doesn't find it for
    // somebody outside.
    const room = findChannel(company, params.channel, me);
    if (room.archivedAt !== null) refuse(422, 'channel_archived', 'This channel is archived.');
    // Joining again doesn't add the person twice. The request still succeeds and the room is still
    // announced.
    if (!room.members.has(me.id)) addMember(company, room, me);
    showActors(company, room);
    notifyRoom(company, room, 'room:updated', {});
    return { room: roomPayload(company, room, me) };
  }),

  roomRoute('POST /archive', {}, ({ company, me, room, membership }) => {
    if (!capabilities(room, membership).can_archive) refuse(403, 'forbidden', 'Only admins archive a channel.');
    // The time also serves as the mark: a channel counts as archived while `archivedAt` isn't
    // null, and restoring sets it back to null.
    room.archivedAt = company.now();
    notifyRoom(company, room, 'room:updated', {});
    return { room: roomPayload(company, room, me) };
  }),

  roomRoute('DELETE /archive', {}, ({ company, me, room, membership }) => {
    // Either flag is enough: admin in this room through the membership, or admin on the person.
    if (!membership.admin && !me.admin) refuse(403, 'forbidden', 'Only admins restore a channel.');
    room.archivedAt = null;
    notifyRoom(company, room, 'room:updated', {});
    return { room: roomPayload(company, room, me) };
  }),

  roomRoute('PATCH /visibility', { body: z.strictObject({ is_public: z.boolean() }) }, (call) => {
    const { company, me, room, membership, body } = call;
    const may = capabilities(room, membership);
    if (!may.can_make_public && !may.can_make_private) refuse(403, 'forbidden', 'Only admins change this.');
    // Takes effect at once in `channelsFor`: when this becomes false, people who aren't members no
    // longer find the channel.
    room.isPublic = body.is_public;
    notifyRoom(company, room, 'room:updated', {});
    return { room: roomPayload(company, room, me) };
  }),

  roomRoute(
    'POST /convert_to_channel',
    { body: z.strictObject({ name: nonBlank, user_ids: peopleRules.default([]) }) },
    ({ company, me, room, body }) => {
      if (room.kind !== 'group') refuse(422, 'not_a_group', 'Only a group becomes a channel.');
      // Checks the name before the kind changes, so a refused name leaves the group as it was.
      checkChannelName(company, body.name, room);
      room.kind = 'channel';
      for (const person of findPeople(company, body.user_ids)) {
        // People who are already in the group keep their membership and aren't added again.
        if (!room.members.has(person.id)) addMember(company, room, person);
      }
      changeRoom(company, room, { name: body.name });
      return { room: roomPayload(company, room, me) };
    },
  ),
];
