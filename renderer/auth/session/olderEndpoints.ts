import { withCacheBuster } from '../../foundation/addresses';
import { Conf } from '../../foundation/config/Conf';
import { parseApiError } from '../../foundation/errors/parseApiError';
import { isDesktopBuild, urlScheme } from '../../foundation/identity/appIdentity';
import { log } from '../../foundation/log/log';
import { base64Utf8 } from '../../foundation/messageText/htmlEntities';
import { AppNav } from '../../foundation/session/AppNav';
import { translator } from '../../foundation/text/translator';
import { fetchHeaders } from '../../server/transport/requestHeaders';
import { responseTimeout } from './tenantRequest';

export type Payload = Record<string, unknown> & { error?: unknown };

/** Returns the content of an older endpoint's response. An error is returned as an object with `error`. */
export async function handleResponse(response: Response): Promise<Payload | undefined> {
  if (response.status === 401) return { ...parseApiError(401) };
  const text = await response.text();
  const envelope = text ? JSON.parse(text) : undefined;
  if (envelope?.ms_errors) return { ...parseApiError(envelope.ms_errors) };
  return envelope?.ms_success ?? envelope?.ms_response;
}

async function payloadOf(name: string, request: Promise<Response>): Promise<Payload> {
  try {
    const payload = await handleResponse(await request);
    if (!payload) throw new Error('The answer has no payload');
    if (payload.error) throw payload;
    return payload;
  } catch (failure) {
    log.error(`[AuthService] ${name}`, (failure as Error)?.message ?? (failure as Payload)?.error);
    throw failure instanceof Error ? translator.__('GenericSigninError') : failure;
  }
}

export async function updatePassword(
  oldPassword: string,
  newPassword: string,
  sessionToken: string | null,
): Promise<{ conf: Conf }> {
  const conf = Conf.Get();
  const user = { new_password: base64Utf8(newPassword), old_password: base64Utf8(oldPassword) };
  const address = `${urlScheme}://${AppNav.Get().Domain}/api/users/change_password.json?t=1`;
  await payloadOf(
    'updatePassword',
    fetch(address, {
      method: 'PUT',
      signal: responseTimeout(),
      body: JSON.stringify({ ms_request: { user } }),
      // The CORS headers that the host adds to responses don't allow cookies, so the desktop build authenticates with
      // the token.
      ...(isDesktopBuild ? { headers: fetchHeaders(sessionToken) } : { credentials: 'include' }),
    }),
  );
  conf.MustChangePassword = false;
  conf.Save();
  return { conf };
}

/** Loads the user and the settings from the company's site, for signing in a browser tab. */
export function getWebChatData(host: string, sessionToken: string | null): Promise<Payload> {
  return payloadOf(
    'getWebChatData',
    fetch(withCacheBuster(`${urlScheme}://${host}/api/webchatdata.json`), {
      headers: fetchHeaders(sessionToken),
      credentials: 'include',
      signal: responseTimeout(),
    }),
  );
}

/** Only logs a warning, because the servers have no endpoint to confirm that this device was wiped. */
export async function confirmWipeOut(
  _email: string | undefined,
  _userId: number | string | undefined,
  errorType: string,
  _subStatus?: string,
  _loginName?: string,
): Promise<{ status: 200 }> {
  log.warn(`[AuthService] confirmWipeOut ${errorType}: nothing is sent, the server takes no confirmation`);
  return { status: 200 };
}
