import { randomBytes } from 'node:crypto';
import { z } from 'zod';
import { capabilities } from '../chat/roomPayload';
import { type RoomCall, roomRoute } from '../chat/roomRoute';
import { perCompany } from '../company/perCompany';
import { isoTime } from '../company/personPayload';
import type { Person, Room } from '../company/records';
import { text } from '../http/fields';
import { Reply } from '../http/Reply';
import { refuse } from '../http/refuse';

const MOST_WEBHOOKS = 10;
const LONGEST_NAME = 80;

interface Webhook {
  id: number;
  room: Room;
  name: string;
  secret: string;
  createdBy: Person;
  createdAt: number;
}

const webhooksOf = perCompany(() => new Set<Webhook>());

const inRoom = ({ company, room }: RoomCall) => [...webhooksOf(company)].filter((webhook) => webhook.room === room);

const payload = ({ id, room, name, secret, createdBy, createdAt }: Webhook, revokedAt: number | null = null) => ({
  id,
  room_id: room.id,
  name,
  url_hint: `…${secret.slice(-4)}`,
  created_by: { id: createdBy.id, name: createdBy.name },
  created_at: isoTime(createdAt),
  last_used_at: null,
  revoked_at: isoTime(revokedAt),
});

function checkRight({ room, membership }: RoomCall): void {
  if (room.kind !== 'channel') refuse(422, 'not_a_channel', 'Only a channel takes incoming webhooks.');
  if (!capabilities(room, membership).can_manage_webhooks) refuse(403, 'forbidden', 'Only admins manage webhooks.');
}

/** Endpoints for managing the webhooks of a channel. The mock server accepts no messages through these webhooks. */
export const webhooks = [
  roomRoute('GET /webhooks', {}, (call) => {
    checkRight(call);
    return {
      room_id: call.room.id,
      enabled: true,
      can_add: call.room.archivedAt === null,
      webhooks: inRoom(call)
        .toReversed()
        .map((webhook) => payload(webhook)),
    };
  }),

  roomRoute('POST /webhooks', { body: z.strictObject({ name: text }) }, (call) => {
    const { company, me, room, body } = call;
    checkRight(call);
    if (room.archivedAt !== null) refuse(422, 'archived', 'This channel is archived.');
    if (inRoom(call).length >= MOST_WEBHOOKS) refuse(422, 'limit', `A channel holds ${MOST_WEBHOOKS} webhooks.`);
    const name = body.name.trim();
    if (!name || name.length > LONGEST_NAME) refuse(422, 'invalid', 'A webhook needs a name.');
    const secret = randomBytes(18).toString('base64url');
    const webhook = { id: company.nextId(), room, name, secret, createdBy: me, createdAt: company.now() };
    webhooksOf(company).add(webhook);
    return new Reply(201, { webhook: payload(webhook), url: `${company.address}/hooks/chat/${room.id}/${secret}` });
  }),

  roomRoute('DELETE /webhooks/:webhook', {}, (call) => {
    const { company, params } = call;
    checkRight(call);
    const webhook = inRoom(call).find(({ id }) => id === Number(params.webhook));
    if (!webhook) return refuse(404, 'webhook_not_found', 'That webhook was already revoked.');
    webhooksOf(company).delete(webhook);
    return { webhook: payload(webhook, company.now()) };
  }),
];
