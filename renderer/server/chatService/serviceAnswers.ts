import { z } from 'zod';
import { log } from '../../foundation/log/log';
import { fitsSchema } from '../apiSchemas/fitsSchema';
import { readAnswer } from '../apiSchemas/schemaParts';
import { type Method, sendRequest } from '../sendRequest';
import type { RequestOptions } from '../transactions';

/** The session's. Every operation of the service takes it first. */
export type Token = string | null | undefined;

/** An answer that nobody checks: no more than the names of its members are known. Nothing while the server is down. */
type Answer<Name extends string> = { readonly [Member in Name]?: unknown } | null | undefined;

export interface Paging {
  page?: number;
  perPage?: number;
}

/** Leaves out what has no value. */
export function buildQuery(values: Record<string, string | number | boolean | null | undefined>): string {
  const filled = Object.entries(values).filter(([, value]) => value != null && value !== '');
  const pairs = filled.map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`);
  return pairs.length > 0 ? `?${pairs.join('&')}` : '';
}

/**
 * The checked answer; nothing when there is none. An answer of another shape is logged and given back as it is: what
 * reads it copes with a missing member, while a refusal here would lose all the others too.
 */
export function validate<Schema extends z.ZodType>(
  label: string,
  schema: Schema,
  answer: unknown,
  tag = '[chatService/validate]',
): z.output<Schema> | undefined {
  if (answer == null) return undefined;
  if (fitsSchema(schema, answer)) return answer as z.output<Schema>;
  const result = readAnswer(schema, answer);
  if (result.success) return result.data;
  log.warn(tag, `${label} response shape mismatch`, z.prettifyError(result.error));
  return answer as z.output<Schema>;
}

/** Sends a request and gives its answer unchecked. */
export function send<Name extends string>(
  token: Token,
  method: Method,
  path: string,
  options: RequestOptions = {},
): Promise<Answer<Name>> {
  return sendRequest(token, method, path, options) as Promise<Answer<Name>>;
}

/** Sends a request of which only the end matters. */
export async function tell(token: Token, method: Method, path: string, body?: object): Promise<void> {
  await sendRequest(token, method, path, { body });
}

/** How the log names a request: without its query, and what is done to a message without its room. */
const labelPath = (path: string): string =>
  path.replace(/\?.*$/s, '').replace(/^.*(?=\/messages\/[^/]+\/(?:pin|save|reminder|forward|mark_unread)$)/, '…');

/** Sends a request and gives its checked answer. */
export async function ask<Schema extends z.ZodType>(
  token: Token,
  method: Method,
  path: string,
  schema: Schema,
  options: RequestOptions = {},
): Promise<z.output<Schema> | undefined> {
  return validate(`${method} ${labelPath(path)}`, schema, await sendRequest(token, method, path, options));
}
