/*
 * Requests the bootstrap response and reduces the outcome to three cases: checked data,
 * "unsupported", or an exception. `hydrateDesktopBootstrap` passes `load` to its retry helper, so
 * "unsupported" is returned as a normal result, whereas an empty or malformed response is thrown
 * like a failed request.
 */
import { z } from 'zod';
import { log } from '../foundation/log/log';
import { apiEndpoints } from '../server/apiEndpoints';
import { type DesktopBootstrapPayload, desktopBootstrapSchema } from '../server/apiSchemas/desktop';
import { safeParseResponse } from '../server/apiSchemas/schemaParts';
import { isMissing } from '../server/isMissingOrForbidden';
import { transactions } from '../server/transactions';

async function load(token: string): Promise<DesktopBootstrapPayload | 'unsupported'> {
  const options = { quiet404: true, preserveHttpStatus: true };
  let response: unknown;
  try {
    response = await transactions.getRequest(apiEndpoints.desktopV1.bootstrap, token, null, options);
  } catch (failure) {
    // The server is too old for this request. Each feature then requests its own configuration.
    if (isMissing(failure)) return 'unsupported';
    throw failure;
  }
  if (!response) throw new Error('desktop bootstrap: no answer');
  const checked = safeParseResponse(desktopBootstrapSchema, response);
  if (checked.success) return checked.data;
  // The details of the mismatch are logged here, because the error thrown below has a fixed text
  // without them.
  log.warn('[desktopBootstrapService]', 'response shape mismatch', z.prettifyError(checked.error));
  throw new Error('desktop bootstrap: response shape mismatch');
}

export const desktopBootstrapService = { load };
