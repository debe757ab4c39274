import { createHmac } from 'node:crypto';
import { HOUR_MS } from '../../common/durations';
import type { Company } from '../company/Company';
import type { StoredFile } from '../company/records';
import { refuse } from '../http/refuse';
import type { Call } from '../http/route';

function signature(company: Company, method: string, pathAndQuery: string): string {
  return createHmac('sha256', company.secret).update(`${method} ${pathAndQuery}`).digest('hex');
}

/** Returns a URL that needs no token. It works for one method and, by default, expires after one to two hours. */
export function signAddress(
  company: Company,
  path: string,
  method: 'GET' | 'PUT',
  until = (Math.floor(company.now() / HOUR_MS) + 2) * HOUR_MS,
): string {
  const unsigned = `${path}?X-Amz-Algorithm=AWS4-HMAC-SHA256&X-Amz-Expires=${until}`;
  return `${company.address}${unsigned}&X-Amz-Signature=${signature(company, method, unsigned)}`;
}

export const signedAddress = (company: Company, file: StoredFile, method: 'GET' | 'PUT' = 'GET'): string =>
  signAddress(company, `/storage/${file.id}/${encodeURIComponent(file.name)}`, method);

/** True when the URL was signed for this method, has not changed since, and has not expired. */
function isSignedAddress(company: Company, method: string, pathAndQuery: string): boolean {
  const [unsigned = '', given] = pathAndQuery.split('&X-Amz-Signature=');
  const until = Number(/X-Amz-Expires=(\d+)/.exec(unsigned)?.[1]);
  return given === signature(company, method, unsigned) && until > company.now();
}

export function checkAddress({ company, request }: Call): void {
  if (!isSignedAddress(company, request.method ?? '', request.url ?? '')) {
    refuse(403, 'SignatureDoesNotMatch', 'The address is not signed for this request, or has expired.');
  }
}
