/*
 * Answers three read-only questions about who is on shift: the members of one room, the staff of
 * one location, and the locations and roles to filter by. Nothing is stored here. The lists are
 * worked out anew from the company's shifts on each call and sent whole, so the truncation flags
 * are constant and the counts are list lengths.
 */
import { z } from 'zod';
import { GROUP_LIMIT } from '../chat/chatConfig';
import { everybodyOnShift, locationsOf, membersOnShift, onShiftPayload, roomOfLocation } from '../chat/onShift';
import { capabilities } from '../chat/roomPayload';
import { roomRoute } from '../chat/roomRoute';
import { id, nonBlank } from '../http/fields';
import { refuse } from '../http/refuse';
import { route } from '../http/route';

export const onShift = [
  roomRoute('GET /on_shift', {}, ({ company, room, membership }) => {
    if (room.kind === 'direct') refuse(422, 'validation_error', 'A direct chat has no shifts.');
    if (!capabilities(room, membership).can_see_members) refuse(403, 'members_hidden', 'Its members are hidden.');
    const people = membersOnShift(room).map((person) => onShiftPayload(company, person));
    return {
      room_id: room.id,
      on_shift_count: people.length,
      total_count: people.length,
      people,
      truncated: false,
    };
  }),

  route(
    'GET /api/v1/chat/on_shift',
    { query: z.strictObject({ location_id: id, role: nonBlank.optional() }) },
    ({ company, me, query }) => {
      const location = locationsOf(company).find((each) => each.id === query.location_id);
      if (!location) return refuse(404, 'location_not_found', 'This location is not one of yours.');
      // Shifts refer to their location by name, which is why the id from the query had to be
      // resolved first. Without a role in the query, everybody at the location passes.
      const people = everybodyOnShift(company)
        .filter(({ shift }) => shift.location === location.name && (!query.role || shift.role === query.role))
        .map((person) => onShiftPayload(company, person));
      // The room is revealed to its members only; other callers get null here but still see the
      // people.
      const room = roomOfLocation(company, location.name);
      return {
        location,
        role: query.role ?? null,
        people,
        total_count: people.length,
        truncated: false,
        group_too_large: people.length >= GROUP_LIMIT,
        barred_count: 0,
        room: room?.members.has(me.id) ? { id: room.id, name: room.name } : null,
      };
    },
  ),

  route(
    'GET /api/v1/chat/on_shift/options',
    { query: z.strictObject({ q: nonBlank.optional() }) },
    ({ company, query: { q = '' } }) => {
      // `?? []` makes flatMap drop shifts without a role, and the Set removes repeats: "Cook",
      // none, "Cook", "Barista" becomes "Barista", "Cook".
      const roles = [...new Set(everybodyOnShift(company).flatMap(({ shift }) => shift.role ?? []))].sort();
      return {
        locations: locationsOf(company).filter(({ name }) => name.toLowerCase().includes(q.toLowerCase())),
        locations_truncated: false,
        roles,
        role_options: roles.map((role) => ({ value: role, label: role })),
      };
    },
  ),
];
