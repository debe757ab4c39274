/*
 * Finds the company by host name and the route by method and path, then looks up the person, reads
 * the body, checks query and body, and calls the handler. Without a route, it tries a web chat
 * file, then a page for browsers, then refuses with 404. The person is looked up before the body
 * is read.
 */
import type { IncomingMessage } from 'node:http';
import type { ZodType } from 'zod';
import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { webChatFile } from '../pages/webChatFile';
import { webPage } from '../pages/webPage';
import { rawBytes, readBody, readBytes, streamedBody } from './readBody';
import { refuse } from './refuse';
import { findRoute, type Route, type SignedInCall } from './route';

/**
 * Parameters that every request may have. `tsp` and `v` prevent outdated responses from a cache. The other two contain
 * the access token.
 */
const COMMON_PARAMETERS = ['tsp', 'v', 'request_token', '_morel_session_id'];

const addressOf = (request: IncomingMessage) => new URL(request.url ?? '/', 'https://localhost');

/**
 * Returns the access token. Requests for images, files and pages can't send a header, so their token is in the URL or a
 * cookie.
 */
export function readToken(request: IncomingMessage): string {
  const { searchParams } = addressOf(request);
  const header = /^Bearer (.+)$/.exec(request.headers.authorization ?? '')?.[1];
  const cookie = /(?:^|; )_morel_session_id=([^;]+)/.exec(request.headers.cookie ?? '')?.[1];
  // The header wins, then the URL, then the cookie. Without any of them, the token is an empty
  // text.
  return header ?? searchParams.get('request_token') ?? searchParams.get('_morel_session_id') ?? cookie ?? '';
}

function check(rules: ZodType, value: unknown, part: string): unknown {
  const result = rules.safeParse(value);
  // Returns the parsed data, not the input, so that defaults and conversions in the rules reach
  // the handler.
  if (result.success) return result.data;
  const problems = result.error.issues.map((issue) => `${[part, ...issue.path].join('.')}: ${issue.message}`);
  return refuse(422, 'validation_error', problems.join('; '));
}

function companyOf(companies: Company[], request: IncomingMessage): Company {
  const label = (request.headers.host ?? '').split('.')[0] ?? '';
  // A host that matches no company gets the first one.
  const company = companies.find((each) => each.hasSubdomain(label)) ?? companies[0];
  if (!company) throw new Error('The seed has no company.');
  return company;
}

const wantsPage = (request: IncomingMessage, path: string) =>
  request.method === 'GET' && !path.startsWith('/api/') && (request.headers.accept ?? '').includes('text/html');

function readBodyFor({ body }: Route, request: IncomingMessage): unknown {
  // Compared by identity, so a route must use `streamedBody` itself, not an equal rule. The stream
  // stays unread for the handler.
  if (body === streamedBody) return undefined;
  return body === rawBytes ? readBytes(request) : readBody(request);
}

export async function handleRequest(routes: Route[], companies: Company[], request: IncomingMessage): Promise<unknown> {
  const address = addressOf(request);
  const company = companyOf(companies, request);
  const found = findRoute(routes, request.method ?? 'GET', address.pathname);
  if (!found) {
    const file = webChatFile(address);
    if (file) return file;
    if (wantsPage(request, address.pathname)) return webPage(company, address);
    return refuse(404, 'not_found', `There is no ${request.method} ${address.pathname}.`);
  }

  const { route, params } = found;
  // Null for open routes, whose handlers are typed without `me`; the cast below hides this.
  const me = route.signedIn ? company.sessions.personOf(readToken(request)) : null;
  // Removed before the check, because strict rules would reject a `tsp` that the route doesn't
  // list.
  const query = Object.fromEntries([...address.searchParams].filter(([name]) => !COMMON_PARAMETERS.includes(name)));
  const body = await readBodyFor(route, request);
  const call: SignedInCall = {
    company,
    companies,
    params,
    request,
    me: me as Person,
    query: check(route.query, query, 'query'),
    body: check(route.body, body, 'body'),
  };
  return route.handler(call);
}
