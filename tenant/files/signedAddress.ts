import { createHmac } from 'node:crypto';
import type { Company } from '../company/Company';
import type { StoredFile } from '../company/records';

const HOUR = 3_600_000;

function signature(company: Company, method: string, pathAndQuery: string): string {
  return createHmac('sha256', company.secret).update(`${method} ${pathAndQuery}`).digest('hex');
}

/** A storage address that carries its own permission, good for one method and for at least an hour. */
export function signedAddress(company: Company, file: StoredFile, method: 'GET' | 'PUT' = 'GET'): string {
  const until = (Math.floor(company.now() / HOUR) + 2) * HOUR;
  const path = `/storage/${file.id}/${encodeURIComponent(file.name)}`;
  const unsigned = `${path}?X-Amz-Algorithm=AWS4-HMAC-SHA256&X-Amz-Expires=${until}`;
  return `${company.address}${unsigned}&X-Amz-Signature=${signature(company, method, unsigned)}`;
}

/** Storage refuses an address that anything was added to. */
export function isSignedAddress(company: Company, method: string, pathAndQuery: string): boolean {
  const [unsigned = '', given] = pathAndQuery.split('&X-Amz-Signature=');
  const until = Number(/X-Amz-Expires=(\d+)/.exec(unsigned)?.[1]);
  return given === signature(company, method, unsigned) && until > company.now();
}
