import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import { avatarOf } from '../company/personPayload';
import type { Person, Room } from '../company/records';
import { makeConnection, type PushConnection, type PushMember } from '../push/PushConnection';

type PresenceState = 'online' | 'idle' | 'offline';

/**
 * Milliseconds after the client's last report until its user appears as offline. Clients report every 90 seconds, so
 * one report can get lost.
 */
const BEAT_LIFETIME = 200_000;

const beats = perCompany(() => new Map<Person, { state: PresenceState; until: number }>());
const actors = perCompany(() => new Map<Person, { state: PresenceState; connection: PushConnection }>());

const presenceChannel = (room: Room): string => `presence-room-${room.id}`;

export function presenceMember(company: Company, person: Person): PushMember {
  return {
    user_id: String(person.id),
    user_info: { name: person.name, avatar_url: avatarOf(company, person).url },
  };
}

export function presenceOf(company: Company, person: Person): PresenceState {
  const beat = beats(company).get(person);
  if (beat && beat.until > company.now()) return beat.state;
  return actors(company).get(person)?.state ?? 'offline';
}

/**
 * Called when a client reports that its user is online, idle or offline. Ends the simulation of this user, who would
 * otherwise seem to be online even without a client.
 */
export function recordPresence(company: Company, person: Person, state: PresenceState): void {
  act(company, person, 'offline');
  beats(company).set(person, { state, until: company.now() + BEAT_LIFETIME });
}

/** Shows a simulated colleague as online or idle in all of their rooms. The state "offline" ends the simulation. */
export function act(company: Company, person: Person, state: PresenceState): void {
  const known = actors(company).get(person);
  if (state === 'offline') {
    if (known) company.push.close(known.connection);
    actors(company).delete(person);
    return;
  }
  const actor = known ?? { state, connection: makeActorConnection(company, person) };
  actor.state = state;
  actors(company).set(person, actor);
  if (known) for (const channel of actor.connection.channels.keys()) announce(company, person, channel);
  else for (const room of company.rooms.values()) enterRoom(company, person, room);
}

/**
 * Opens the push connection of a simulated colleague. When someone comes online in a room, an idle colleague sends the
 * state "idle" again, because that person's client doesn't know it yet.
 */
function makeActorConnection(company: Company, person: Person): PushConnection {
  const connection = makeConnection(({ event, channel }) => {
    const isIdle = actors(company).get(person)?.state === 'idle';
    if (isIdle && channel && event === 'pusher_internal:member_added') announce(company, person, channel);
  });
  company.push.open(connection);
  return connection;
}

function announce(company: Company, person: Person, channel: string): void {
  const actor = actors(company).get(person);
  if (!actor) return;
  const state = actor.state === 'idle' ? 'idle' : 'active';
  company.push.tell(actor.connection, channel, 'client-presence-state', { user_id: person.id, state });
}

function enterRoom(company: Company, person: Person, room: Room): void {
  const actor = actors(company).get(person);
  if (!actor || !room.members.has(person.id)) return;
  company.push.join(actor.connection, presenceChannel(room), presenceMember(company, person));
}

/** Called when people were added to a room, so that simulated colleagues appear as online in this room too. */
export function showActors(company: Company, room: Room): void {
  for (const [person, actor] of actors(company)) {
    if (!actor.connection.channels.has(presenceChannel(room))) enterRoom(company, person, room);
  }
}

/**
 * Sends an event such as "client-typing" to the other members of a room, as if it came from the simulated colleague's
 * client.
 */
export function sendAsActor(company: Company, person: Person, room: Room, event: string, data: unknown): void {
  const connection = actors(company).get(person)?.connection;
  company.push.publish(presenceChannel(room), event, data, connection, String(person.id));
}
