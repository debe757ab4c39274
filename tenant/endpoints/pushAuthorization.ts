/*
 * Decides which push channels a signed-in person may join and signs the permission for their
 * socket. Each app has a rule that checks the channel name against the company, the person and
 * their rooms or notes; `authorize` applies the rule before it signs anything. The single
 * endpoints and the batch endpoint share that path and differ only in how they report a refusal.
 */
import { z } from 'zod';
import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { text } from '../http/fields';
import { Refusal, refuse } from '../http/refuse';
import { route } from '../http/route';
import { notepadOf, roleIn } from '../notepad/notes';
import { presenceMember } from '../presence/presence';

const BATCH_LIMIT = 100;

/**
 * Two groups of digits joined by a dot, such as "12.345".
 */
const socketId = z.string().regex(/^\d+\.\d+$/);
const oneChannel = z.strictObject({ socket_id: socketId, channel_name: text });

type Rule = (company: Company, person: Person, name: string) => boolean;

/**
 * For names that aren't room channels the match is missing, so `roomId` is NaN and finds no room.
 * The `=== true` turns the resulting undefined into false.
 */
const mayJoinChat: Rule = (company, person, name) => {
  const roomId = Number(/^(?:private|presence)-room-(\d+)$/.exec(name)?.[1]);
  return (
    name === `private-user-inbox-${person.id}-business-${company.seed.id}` ||
    name === `private-business-${company.seed.id}-chat-settings` ||
    company.rooms.get(roomId)?.members.has(person.id) === true
  );
};

/**
 * Builds a rule for one app that accepts a single channel name, made of the app, the person and
 * the company.
 */
const mayJoinOwn =
  (app: string): Rule =>
  (company, person, name) =>
    name === `private-user-${app}-${person.id}-business-${company.seed.id}`;

function authorize(rule: Rule, company: Company, person: Person, socket: string, name: string) {
  if (!rule(company, person, name)) return refuse(403, 'forbidden', 'You may not join this channel.');
  if (!name.startsWith('presence-')) return { auth: company.push.sign(socket, name) };
  // The signature covers this exact string, so the same string must be sent; serializing the
  // member a second time could give a different one.
  const channelData = JSON.stringify(presenceMember(company, person));
  return { auth: company.push.sign(socket, name, channelData), channel_data: channelData };
}

/** Lets users join their own notepad channel, and the channels of notes that they can read. */
const mayJoinNotepad: Rule = (company, person, name) => {
  // If the name isn't that of an existing note, the only channel left is the person's own notepad
  // channel.
  const note = notepadOf(company).notes.get(Number(/^private-ai-notepad-meeting-(\d+)$/.exec(name)?.[1]));
  return note ? roleIn(note, person) !== null : mayJoinOwn('ai-notepad')(company, person, name);
};

const authorizationRoute = (path: string, rule: Rule) =>
  route(`POST ${path}`, { body: oneChannel }, ({ company, me, body }) =>
    authorize(rule, company, me, body.socket_id, body.channel_name),
  );

/** Endpoints that allow clients to join push channels. Chat, notepad and recorder each have their own endpoint. */
export const pushAuthorization = [
  authorizationRoute('/api/v1/chat/pusher/auth', mayJoinChat),
  authorizationRoute('/api/v1/ai_notepad/pusher/auth', mayJoinNotepad),
  authorizationRoute('/api/v1/recorder/pusher/auth', mayJoinOwn('recorder')),

  route(
    'POST /api/v1/chat/pusher/auth/batch',
    { body: z.strictObject({ socket_id: socketId, channel_names: z.array(text).min(1).max(BATCH_LIMIT) }) },
    ({ company, me, body }) => {
      const auths: Record<string, unknown> = {};
      const errors: Record<string, unknown> = {};
      for (const name of body.channel_names) {
        // A refused channel is noted under its name and the others go on. Any other failure is
        // rethrown, so that it isn't mistaken for a missing permission.
        try {
          auths[name] = authorize(mayJoinChat, company, me, body.socket_id, name);
        } catch (failure) {
          if (!(failure instanceof Refusal)) throw failure;
          errors[name] = { code: failure.code, message: failure.message };
        }
      }
      return { auths, errors };
    },
  ),
];
