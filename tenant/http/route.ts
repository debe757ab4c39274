import type { IncomingMessage } from 'node:http';
import { type ZodType, z } from 'zod';
import type { Company } from '../company/Company';
import type { Person } from '../company/records';

/** A request whose query and body have been checked. */
export interface Call<Query = unknown, Body = unknown> {
  company: Company;
  /** All companies of this server. Endpoints use them before the sign-in, to find the user's company. */
  companies: Company[];
  /** Values for the parts of the path that begin with a colon. */
  params: Record<string, string>;
  query: Query;
  body: Body;
  request: IncomingMessage;
}

export interface SignedInCall<Query = unknown, Body = unknown> extends Call<Query, Body> {
  me: Person;
}

export interface Route {
  method: string;
  segments: string[];
  signedIn: boolean;
  query: ZodType;
  body: ZodType;
  handler: (call: SignedInCall) => unknown;
}

/**
 * Query and body that a request may have. Use `z.strictObject`, which rejects unknown keys, so that typing errors in
 * the client are noticed.
 */
export interface Rules<Query extends ZodType, Body extends ZodType> {
  query?: Query;
  body?: Body;
}

const nothing = z.strictObject({});
type Nothing = typeof nothing;

function makeRoute(signedIn: boolean, line: string, rules: Rules<ZodType, ZodType>, handler: Route['handler']): Route {
  const [method = '', path = ''] = line.split(' ');
  const segments = path.split('/').slice(1);
  return { method, segments, signedIn, query: rules.query ?? nothing, body: rules.body ?? nothing, handler };
}

/**
 * Creates an endpoint for signed-in users, for example "PATCH /api/v1/chat/rooms/:room/mark_read". The handler returns
 * JSON or a `Reply`, and calls `refuse` to send an error.
 */
export function route<Query extends ZodType = Nothing, Body extends ZodType = Nothing>(
  line: string,
  rules: Rules<Query, Body>,
  handler: (call: SignedInCall<z.output<Query>, z.output<Body>>) => unknown,
): Route {
  return makeRoute(true, line, rules, handler as Route['handler']);
}

/** Creates an endpoint that needs no access token. */
export function openRoute<Query extends ZodType = Nothing, Body extends ZodType = Nothing>(
  line: string,
  rules: Rules<Query, Body>,
  handler: (call: Call<z.output<Query>, z.output<Body>>) => unknown,
): Route {
  return makeRoute(false, line, rules, handler as Route['handler']);
}

interface FoundRoute {
  route: Route;
  params: Record<string, string>;
}

function readParams(route: Route, segments: string[]): Record<string, string> | null {
  if (route.segments.length !== segments.length) return null;
  const params: Record<string, string> = {};
  for (const [index, expected] of route.segments.entries()) {
    const given = segments[index] ?? '';
    if (expected.startsWith(':')) params[expected.slice(1)] = decodeURIComponent(given);
    else if (expected !== given) return null;
  }
  return params;
}

/**
 * Returns the matching route with the fewest variable parts, so that "/rooms/mark_all_read" doesn't match
 * "/rooms/:room".
 */
export function findRoute(routes: Route[], method: string, path: string): FoundRoute | null {
  const segments = path.split('/').slice(1);
  let best: FoundRoute | null = null;
  for (const route of routes) {
    if (route.method !== method) continue;
    const params = readParams(route, segments);
    if (params && (!best || Object.keys(params).length < Object.keys(best.params).length)) best = { route, params };
  }
  return best;
}
