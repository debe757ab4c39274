import type { ZodType, z } from 'zod';
import type { Membership, Message, Room } from '../company/records';
import { type Route, type Rules, route, type SignedInCall } from '../http/route';
import { findMessage, memberRoom } from './rooms';

export interface RoomCall<Query = unknown, Body = unknown> extends SignedInCall<Query, Body> {
  room: Room;
  membership: Membership;
}

export interface MessageCall<Query = unknown, Body = unknown> extends RoomCall<Query, Body> {
  message: Message;
}

function below(line: string, base: string): string {
  const [method, path = ''] = line.split(' ');
  return `${method} ${base}${path}`;
}

/** Adds an endpoint below the path of a room, for example "PATCH /mark_read". Only members can use it. */
export function roomRoute<Query extends ZodType, Body extends ZodType>(
  line: string,
  rules: Rules<Query, Body>,
  handler: (call: RoomCall<z.output<Query>, z.output<Body>>) => unknown,
): Route {
  return route(below(line, '/api/v1/chat/rooms/:room'), rules, (call) =>
    handler({ ...call, ...memberRoom(call.company, call.params.room ?? '', call.me) }),
  );
}

/** Adds an endpoint below the path of a message. Only members of the message's room can use it. */
export function messageRoute<Query extends ZodType, Body extends ZodType>(
  line: string,
  rules: Rules<Query, Body>,
  handler: (call: MessageCall<z.output<Query>, z.output<Body>>) => unknown,
): Route {
  return roomRoute(below(line, '/messages/:message'), rules, (call) =>
    handler({ ...call, message: findMessage(call.room, call.params.message ?? '') }),
  );
}
