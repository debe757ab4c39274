import type { IncomingMessage } from 'node:http';
import { type ZodType, z } from 'zod';
import type { Company } from '../company/Company';
import type { Person } from '../company/records';

/** One request, checked and ready to be answered. */
export interface Call<Query = unknown, Body = unknown> {
  company: Company;
  /** All companies of this server, for the endpoints that find one. */
  companies: Company[];
  /** The parts of the path that the route names with a colon. */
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
  answer: (call: SignedInCall) => unknown;
}

/** What a request may carry. A key that isn't named is refused, so that a misspelt one never goes unnoticed. */
export interface Rules<Query extends ZodType, Body extends ZodType> {
  query?: Query;
  body?: Body;
}

const nothing = z.strictObject({});
type Nothing = typeof nothing;

function makeRoute(signedIn: boolean, line: string, rules: Rules<ZodType, ZodType>, answer: Route['answer']): Route {
  const [method = '', path = ''] = line.split(' ');
  const segments = path.split('/').slice(1);
  return { method, segments, signedIn, query: rules.query ?? nothing, body: rules.body ?? nothing, answer };
}

/**
 * An endpoint of signed-in people, as "PATCH /api/v1/chat/rooms/:room/mark_read". The result is the JSON answer;
 * nothing gives 204, a `Reply` says more, and `refuse` ends the request at any depth.
 */
export function route<Query extends ZodType = Nothing, Body extends ZodType = Nothing>(
  line: string,
  rules: Rules<Query, Body>,
  answer: (call: SignedInCall<z.output<Query>, z.output<Body>>) => unknown,
): Route {
  return makeRoute(true, line, rules, answer as Route['answer']);
}

/** An endpoint that asks for no access token. */
export function openRoute<Query extends ZodType = Nothing, Body extends ZodType = Nothing>(
  line: string,
  rules: Rules<Query, Body>,
  answer: (call: Call<z.output<Query>, z.output<Body>>) => unknown,
): Route {
  return makeRoute(false, line, rules, answer as Route['answer']);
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

/** The route with the fewest open parts wins, so "/rooms/mark_all_read" is never taken for a room. */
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
