/*
 * Serves the older sign-in and account calls, which wrap their replies in ms_response. A client
 * requests a token for an account and then trades it for the user's data, which includes a new web
 * session; someone already signed in gets the same data from webchatdata. The password change
 * compares decoded values, and the native login spends a token from a different store before it
 * redirects.
 */
import { z } from 'zod';
import type { Company } from '../company/Company';
import { OneTimeCodes } from '../company/OneTimeCodes';
import { perCompany } from '../company/perCompany';
import { avatarOf } from '../company/personPayload';
import type { Person } from '../company/records';
import { text } from '../http/fields';
import { redirect } from '../http/Reply';
import { refuse } from '../http/refuse';
import { openRoute, route } from '../http/route';
import { codeRequestFields, isCodePending } from './secondStep';
import { findAccount, webTokens } from './signIn';

/**
 * Both sent to clients at login and enforced when a password is changed, so the two can't drift
 * apart.
 */
const MIN_PASSWORD_LENGTH = 5;

/**
 * Separate from webTokens, so a token issued here is not found by the native login route. Expiry
 * follows the company's clock.
 */
const loginTokens = perCompany((company) => new OneTimeCodes<Person>(60_000, company.now));

/** The older endpoints return errors with status 200. */
const failure = (code: string, message: string) => ({ ms_errors: { error: { error_code: code, message } } });

/**
 * Node skips characters that aren't base64 instead of throwing, so malformed input ends as a
 * different text and not as an exception.
 */
const decode = (value: string) => Buffer.from(value, 'base64').toString('utf8');

/**
 * Not just a reader: each call opens a web session for the person, so call it once per reply.
 */
function userPayload(company: Company, person: Person) {
  return {
    id: person.id,
    email: person.email,
    name: person.name,
    photo: avatarOf(company, person).url,
    session_id: company.sessions.openWeb(person),
    session_hash: '',
    push_secondary_url: '',
    do_2fa: isCodePending(company, person),
  };
}

/** Endpoints that are older than `/api/v1`, with their own response format. */
export const legacyAccount = [
  openRoute(
    'GET /api/one_time_token.json',
    { query: z.strictObject({ user_email: text, domain_url: text, user_id: text }) },
    ({ company, query }) => {
      const person = findAccount(company, query.user_email);
      // The id arrives as text, so the number is turned into a string for the comparison. An
      // unknown email, a refused person and a wrong id share one answer.
      if (!person || person.refusal || String(person.id) !== query.user_id) {
        return failure('USER_NOT_FOUND', 'There is no such account.');
      }
      return { ms_response: { token: loginTokens(company).issue(person) } };
    },
  ),

  openRoute(
    'GET /api/login_via_one_time_token.json',
    { query: z.strictObject({ login_token: text }) },
    ({ company, query }) => {
      const person = loginTokens(company).take(query.login_token);
      // Returns before userPayload is reached, so a failed login opens no session.
      if (!person) return failure('INVALID_TOKEN', 'This link has expired.');
      // The spread comes last, so its fields would win over the two above if the names were the
      // same.
      const configurations = {
        min_password_length: MIN_PASSWORD_LENGTH,
        password_complexity: 'AC',
        ...codeRequestFields(company, person),
      };
      return { ms_response: { user: userPayload(company, person), configurations } };
    },
  ),

  route('GET /api/webchatdata.json', {}, ({ company, me }) => ({
    ms_response: { user: userPayload(company, me), configurations: {}, branding: null, community_id: company.seed.id },
  })),

  route(
    'PUT /api/users/change_password.json',
    {
      query: z.strictObject({ t: text }),
      body: z.strictObject({
        ms_request: z.strictObject({ user: z.strictObject({ new_password: text, old_password: text }) }),
      }),
    },
    ({ me, body }) => {
      const { new_password: wanted, old_password: current } = body.ms_request.user;
      // Checked before the new password, so a wrong current one is reported first and nothing is
      // changed.
      if (decode(current) !== me.password) return failure('INVALID_PASSWORD', 'The current password is wrong.');
      // The length counts decoded characters: 'abcd' arrives as 8 characters of base64 but has 4,
      // and 4 < 5 is refused.
      if (decode(wanted).length < MIN_PASSWORD_LENGTH) {
        return failure('PASSWORD_TOO_SHORT', `A password has at least ${MIN_PASSWORD_LENGTH} characters.`);
      }
      me.password = decode(wanted);
      return { ms_response: {} };
    },
  ),

  openRoute(
    'GET /m/login/native',
    { query: z.strictObject({ token: text, return_to: text }) },
    ({ company, query }) => {
      // The token is taken before the target is looked at, so without a valid one there is no
      // redirect at all.
      if (!webTokens(company).take(query.token)) return refuse(401, 'invalid_token', 'This link has expired.');
      // Browsers read a leading '//' as the start of another host. '/chat' is kept, while
      // '//other/chat' and 'chat' both lead to '/'.
      const isOwnPath = query.return_to.startsWith('/') && !query.return_to.startsWith('//');
      return redirect(isOwnPath ? query.return_to : '/');
    },
  ),
];
