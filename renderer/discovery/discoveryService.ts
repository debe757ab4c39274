/*
 * Sends the three requests that are needed before the sign-in: the login config of a host, the
 * companies of an email address and a company search by name. Each one tidies its input, answers
 * empty input without a request, and passes a path and a schema to `ask`. That function turns
 * network errors, error statuses and unexpected bodies into failures, so callers check `ok`
 * instead of catching. The login config comes from the company's own host, the other two from the
 * shared discovery host.
 */
import { z } from 'zod';
import { urlScheme } from '../foundation/identity/appIdentity';
import { discoveryApiHost } from '../foundation/identity/discovery';
import { log } from '../foundation/log/log';
import { apiEndpoints } from '../server/apiEndpoints';
import {
  type BusinessLookupItemPayload,
  type BusinessMatchPayload,
  businessesByEmailSchema,
  businessesLookupSchema,
  type LoginConfigPayload,
  loginConfigSchema,
} from '../server/apiSchemas/signIn';
import {
  type DiscoveryFailure,
  discoveryFailure,
  failureReasonOfStatus,
  fetchWithTimeout,
  readJsonBody,
} from './discoveryRequests';

type DiscoveryResult<Data> = { ok: true; data: Data } | DiscoveryFailure;

/**
 * Sends a request before the sign-in. Returns errors instead of throwing them, so that the sign-in page can explain
 * them.
 */
async function ask<Data>(
  operation: string,
  host: string,
  path: string,
  schema: z.ZodType<Data>,
  body?: unknown,
): Promise<DiscoveryResult<Data>> {
  const tag = `[discoveryService/${operation}]`;
  let response: Response;
  try {
    // A request with a body becomes a JSON POST, one without stays a GET.
    response = await fetchWithTimeout(`${urlScheme}://${host}${path}`, {
      headers: { Accept: 'application/json', ...(body ? { 'Content-Type': 'application/json' } : {}) },
      ...(body ? { method: 'POST', body: JSON.stringify(body) } : {}),
    });
  } catch (failure) {
    log.error(tag, (failure as Error)?.message);
    // Has no status, which tells a missing response apart from an error response.
    return discoveryFailure('unreachable');
  }
  if (!response.ok) return discoveryFailure(failureReasonOfStatus(response.status), response.status);
  // A body that can't be parsed arrives as `{}`, so it has to pass the schema like any other.
  const checked = schema.safeParse(await readJsonBody(response));
  if (checked.success) return { ok: true, data: checked.data };
  log.warn(tag, 'response shape mismatch', z.prettifyError(checked.error));
  // Keeps the status, although the reason is the same as for a network error.
  return discoveryFailure('unreachable', response.status);
}

async function loginConfig(host: string): Promise<DiscoveryResult<LoginConfigPayload>> {
  const name = host.trim().toLowerCase();
  // An empty name would give a URL without a host, so it is answered here.
  if (!name) return discoveryFailure('not_found');
  const path = `${apiEndpoints.loginConfig}?domain=${encodeURIComponent(name)}`;
  const result = await ask('loginConfig', name, path, loginConfigSchema);
  // A 200 response without a business means that no company uses this host, so callers can treat
  // it like a 404.
  return result.ok && !result.data.business ? discoveryFailure('not_found', 200) : result;
}

async function byEmail(address: string): Promise<DiscoveryResult<BusinessMatchPayload[]>> {
  const email = address.trim().toLowerCase();
  if (!email) return { ok: true, data: [] };
  // The address is sent in the body, which makes this a POST.
  const result = await ask('byEmail', discoveryApiHost(), apiEndpoints.businessesByEmail, businessesByEmailSchema, {
    email,
  });
  return result.ok ? { ok: true, data: result.data.businesses } : result;
}

async function search(text: string): Promise<DiscoveryResult<BusinessLookupItemPayload[]>> {
  const name = text.trim();
  if (!name) return { ok: true, data: [] };
  const path = `${apiEndpoints.businessesLookup}?company_name=${encodeURIComponent(name)}`;
  const result = await ask('search', discoveryApiHost(), path, businessesLookupSchema);
  if (result.ok) return { ok: true, data: result.data.businesses };
  // For a search, a 404 means no results. Other failures, such as 429, are passed on.
  return result.status === 404 ? { ok: true, data: [] } : result;
}

export const discoveryService = { loginConfig, byEmail, search };
