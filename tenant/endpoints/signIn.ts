import { z } from 'zod';
import type { Company } from '../company/Company';
import { OneTimeCodes } from '../company/OneTimeCodes';
import { perCompany } from '../company/perCompany';
import { personPayload } from '../company/personPayload';
import type { Person } from '../company/records';
import { text } from '../http/fields';
import { refuse } from '../http/refuse';
import { openRoute, route } from '../http/route';

/** Finds an account by its e-mail address, or by the part before the "@". */
export function findAccount(company: Company, login: string): Person | undefined {
  const name = login.trim().toLowerCase();
  return [...company.people.values()].find(({ email }) => email === name || email.split('@')[0] === name);
}

function checkAccess(person: Person): void {
  if (person.refusal === 'locked') {
    refuse(423, 'account_locked', 'This account is locked after too many attempts. Try again in an hour.');
  }
  if (person.refusal === 'deactivated') refuse(403, 'USER_DEACTIVATED', 'This account has been deactivated.');
}

export function signInPayload(company: Company, person: Person) {
  return {
    ...company.sessions.open(person),
    user: personPayload(company, person),
    business: { id: company.seed.id, name: company.seed.name, subdomain: company.seed.subdomain },
  };
}

/** One-time tokens in links that sign the user in to the website. */
export const webTokens = perCompany((company) => new OneTimeCodes<Person>(60_000, company.now));

export const signIn = [
  openRoute(
    'POST /api/v1/auth/login',
    { body: z.strictObject({ email: text.min(1), password: text.min(1) }) },
    ({ company, body }) => {
      const person = findAccount(company, body.email);
      if (!person || person.password !== body.password) {
        return refuse(401, 'invalid_credentials', 'The login id or the password is wrong.');
      }
      checkAccess(person);
      return signInPayload(company, person);
    },
  ),

  openRoute('POST /api/v1/auth/refresh', { body: z.strictObject({ refresh_token: text }) }, ({ company, body }) =>
    company.sessions.refresh(body.refresh_token),
  ),

  openRoute(
    'POST /api/v1/auth/logout',
    { body: z.strictObject({ refresh_token: text.optional() }) },
    ({ company, body }) => {
      if (body.refresh_token) company.sessions.close(body.refresh_token);
      return { success: true };
    },
  ),

  route('GET /api/v1/auth/profile', {}, ({ company, me }) => ({
    user: personPayload(company, me),
    business: { id: company.seed.id, name: company.seed.name, subdomain: company.seed.subdomain },
    security_info: null,
    preferences: null,
    permissions: [],
    feature_flags: {},
  })),

  route('POST /api/v1/auth/webview_token', {}, ({ company, me }) => ({
    webview_token: webTokens(company).issue(me),
    expires_in: 60,
  })),
];
