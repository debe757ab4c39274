/*
 * Carries out one control operation per HTTP request: it checks the method and the key, validates
 * the body, looks the operation up by name and returns its result.
 */
import type { IncomingMessage } from 'node:http';
import { z } from 'zod';
import { readBody } from '../http/readBody';
import { refuse } from '../http/refuse';
import type { TenantControl } from './TenantControl';

const PATH = '/__control';

const requestRules = z.strictObject({ operation: z.string(), options: z.looseObject({}).default({}) });

export const isControlRequest = (request: IncomingMessage): boolean => request.url === PATH;

/** Handles `TenantControl` over HTTP, for tests in another process. Works during every outage except "refused". */
export async function handleControlRequest(
  control: TenantControl,
  key: string,
  request: IncomingMessage,
): Promise<unknown> {
  if (request.method !== 'POST' || request.headers['x-control-key'] !== key) {
    return refuse(403, 'forbidden', 'The control asks for its key.');
  }
  const { operation, options } = requestRules.parse(await readBody(request));
  // Accepts only the object's own properties, so inherited names such as "toString" get a 404 too.
  if (!Object.hasOwn(control, operation)) return refuse(404, 'unknown_operation', `There is no ${operation}.`);
  const perform = control[operation as keyof TenantControl] as (options: unknown) => unknown;
  // Many operations return nothing. The empty object still gives the caller a JSON body.
  return (await perform(options)) ?? {};
}
