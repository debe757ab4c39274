/*
 * Stores a person's unsent message for a room and tells the client how many people a group mention
 * would reach. Drafts are kept per person and keyed by the room, so a new draft replaces the
 * previous one.
 */
import { z } from 'zod';
import { peopleRules } from '../chat/changeRooms';
import { draftsOf } from '../chat/drafts';
import { capabilities } from '../chat/roomPayload';
import { roomRoute } from '../chat/roomRoute';
import { isoTime } from '../company/personPayload';
import { text } from '../http/fields';

/**
 * The server reports this limit and does not enforce it here. The count leaves out one member, the
 * sender: 12 members give 11, which is above it.
 */
const CONFIRM_ABOVE = 10;

const hasBroadcast = (body: string) => /@(?:channel|here|onshift)\b|\]\(group:\d+\)/i.test(body);

export const drafts = [
  roomRoute('GET /draft', {}, ({ company, me, room }) => ({ draft: draftsOf(company, me).get(room) ?? null })),

  roomRoute(
    'PUT /draft',
    { body: z.strictObject({ body: text, mention_user_ids: peopleRules }) },
    ({ company, me, room, body }) => {
      const draft = { ...body, updated_at: isoTime(company.now()) };
      draftsOf(company, me).set(room, draft);
      return { draft };
    },
  ),

  roomRoute('DELETE /draft', {}, ({ company, me, room }) => {
    draftsOf(company, me).delete(room);
  }),

  roomRoute('POST /mention_audience', { body: z.strictObject({ body: text }) }, ({ room, membership, body }) => ({
    count: hasBroadcast(body.body) ? room.members.size - 1 : 0,
    allowed: capabilities(room, membership).can_broadcast_mentions,
    confirm_above: CONFIRM_ABOVE,
  })),
];
