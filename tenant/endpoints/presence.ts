/*
 * Serves the chat configuration, each person's chat settings, and their presence. Settings are
 * free-form and kept in memory per company, while presence is recorded and read through the shared
 * presence module, which heartbeats and the offline call both feed.
 */
import { z } from 'zod';
import { chatConfig } from '../chat/chatConfig';
import { perCompany } from '../company/perCompany';
import type { Person } from '../company/records';
import { idList, text } from '../http/fields';
import { route } from '../http/route';
import { presenceOf, recordPresence } from '../presence/presence';

const ownSettings = perCompany(() => new Map<Person, Record<string, unknown>>());

export const presence = [
  route('GET /api/v1/chat/config', {}, ({ company }) => chatConfig(company)),

  route('GET /api/v1/chat/settings', {}, ({ company, me }) => ({
    enable_chat_reaction: true,
    notification_sound: null,
    admin: me.admin,
    ...ownSettings(company).get(me),
  })),

  route('PUT /api/v1/chat/settings', { body: z.record(text, z.unknown()) }, ({ company, me, body }) => {
    // This is a shallow merge: keys that aren't sent keep their values, but a nested object is
    // replaced whole. The reply has only stored settings, without the defaults that GET puts
    // beneath them.
    const settings = { ...ownSettings(company).get(me), ...body };
    ownSettings(company).set(me, settings);
    return settings;
  }),

  route(
    'POST /api/v1/chat/presence/heartbeat',
    {
      body: z.strictObject({
        state: z.enum(['online', 'idle']).default('online'),
        in_use_for: z.number().int().min(0).max(300).optional(),
        device: text.optional(),
      }),
    },
    ({ company, me, body }) => recordPresence(company, me, body.state),
  ),

  route('POST /api/v1/chat/presence/offline', {}, ({ company, me }) => recordPresence(company, me, 'offline')),

  route('GET /api/v1/chat/presence/online', { query: z.strictObject({ user_ids: idList }) }, ({ company, query }) => ({
    online_user_ids: query.user_ids.filter((userId) => {
      // Unknown ids are dropped, and every state other than "offline" counts as online, including
      // "idle".
      const person = company.people.get(userId);
      return person && presenceOf(company, person) !== 'offline';
    }),
  })),
];
