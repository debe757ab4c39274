import { z } from 'zod';
import { log } from '../../foundation/log/log';
import { fitsSchema } from '../apiSchemas/fitsSchema';
import { safeParseResponse } from '../apiSchemas/schemaParts';
import { type Method, sendRequest } from '../sendRequest';
import type { RequestOptions } from '../transactions';

/** The session token, which every function of the chat service takes first. */
export type Token = string | null | undefined;

/**
 * An unchecked response, whose fields can contain anything. Null or undefined when a GET request returned nothing, for
 * example because the server is down.
 */
type UncheckedResponse<Name extends string> = { readonly [Member in Name]?: unknown } | null | undefined;

export interface Paging {
  page?: number;
  perPage?: number;
}

/** Returns a query string without the empty values. */
export function buildQuery(values: Record<string, string | number | boolean | null | undefined>): string {
  const filled = Object.entries(values).filter(([, value]) => value != null && value !== '');
  const pairs = filled.map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`);
  return pairs.length > 0 ? `?${pairs.join('&')}` : '';
}

/**
 * Returns the checked response, or undefined when there is none. A response that doesn't match the schema is logged and
 * returned unchanged, because callers can handle missing fields. If an error were thrown here, the valid fields would
 * be lost too.
 */
export function validate<Schema extends z.ZodType>(
  label: string,
  schema: Schema,
  response: unknown,
  tag = '[chatService/validate]',
): z.output<Schema> | undefined {
  if (response == null) return undefined;
  if (fitsSchema(schema, response)) return response as z.output<Schema>;
  const result = safeParseResponse(schema, response);
  if (result.success) return result.data;
  log.warn(tag, `${label} response shape mismatch`, z.prettifyError(result.error));
  return response as z.output<Schema>;
}

/** Sends a request and returns its response unchecked. */
export function send<Name extends string>(
  token: Token,
  method: Method,
  path: string,
  options: RequestOptions = {},
): Promise<UncheckedResponse<Name>> {
  return sendRequest(token, method, path, options) as Promise<UncheckedResponse<Name>>;
}

/** Sends a request whose response isn't needed. */
export async function sendWithoutResult(token: Token, method: Method, path: string, body?: object): Promise<void> {
  await sendRequest(token, method, path, { body });
}

/** Shortens a path for the log. Removes the query and, for some actions on a message, the room ID. */
const labelPath = (path: string): string =>
  path.replace(/\?.*$/s, '').replace(/^.*(?=\/messages\/[^/]+\/(?:pin|save|reminder|forward|mark_unread)$)/, '…');

/** Sends a request and returns its checked response. */
export async function ask<Schema extends z.ZodType>(
  token: Token,
  method: Method,
  path: string,
  schema: Schema,
  options: RequestOptions = {},
): Promise<z.output<Schema> | undefined> {
  return validate(`${method} ${labelPath(path)}`, schema, await sendRequest(token, method, path, options));
}
