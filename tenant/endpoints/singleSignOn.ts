import { randomBytes } from 'node:crypto';
import { z } from 'zod';
import { MINUTE_MS } from '../../common/durations';
import type { SignOnProviderSeed } from '../CompanySeed';
import type { Company } from '../company/Company';
import { OneTimeCodes } from '../company/OneTimeCodes';
import { perCompany } from '../company/perCompany';
import type { Person } from '../company/records';
import { id, text } from '../http/fields';
import { page, redirect } from '../http/Reply';
import { refuse } from '../http/refuse';
import { openRoute } from '../http/route';
import { escapeHtml, pageFrame } from '../pages/pageFrame';
import { signInPayload } from './signIn';

const DEEP_LINK = 'zazizivirudivova://sso-callback';
const LOOPBACK = /^http:\/\/127\.0\.0\.1:\d+\/sso-callback$/;
const MOBILE_CALLBACK = /^https:\/\/[^/?#]+(\/[^?#]*)?\/mobile\/sso-callback$/;

interface Attempt {
  provider: SignOnProviderSeed;
  redirectUri: string;
  state: string;
}

const attempts = perCompany((company) => new OneTimeCodes<Attempt>(10 * MINUTE_MS, company.now));
const grants = perCompany((company) => new OneTimeCodes<{ attempt: Attempt; person: Person }>(60_000, company.now));

function findProvider(company: Company, businessId: number, providerId: number): SignOnProviderSeed {
  const provider = company.seed.signOnProviders.find((each) => each.id === providerId && each.enabled !== false);
  if (!provider || businessId !== company.seed.id) {
    return refuse(404, 'provider_not_found', 'This sign-in method is not available.');
  }
  return provider;
}

/**
 * Returns the address that the browser opens after the sign-in. This is the requested address, or the client's deep
 * link if the identity provider doesn't allow the requested loopback address.
 */
function chooseRedirect(provider: SignOnProviderSeed, wanted: string): string {
  if (wanted === DEEP_LINK || MOBILE_CALLBACK.test(wanted)) return wanted;
  if (!LOOPBACK.test(wanted)) return refuse(422, 'invalid_redirect_uri', 'This return address is not allowed.');
  return provider.loopback === false ? DEEP_LINK : wanted;
}

function providerPage(company: Company, code: string, attempt: Attempt): string {
  const accounts = [...company.people.values()]
    .filter((person) => person.password)
    .map(({ id: personId, name, email }) => `<option value="${personId}">${escapeHtml(`${name} (${email})`)}</option>`);
  const content = `
  <p>${escapeHtml(company.seed.name)} wants to know who you are.</p>
  <form method="post" action="/sso/authorize">
    <input type="hidden" name="attempt" value="${escapeHtml(code)}">
    <label for="account">Account</label>
    <select id="account" name="account">${accounts.join('')}</select>
    <div class="actions">
      <button name="answer" value="cancel">Cancel</button>
      <button class="main" name="answer" value="continue" autofocus>Continue</button>
    </div>
  </form>`;
  return pageFrame(company, `Sign in with ${attempt.provider.name}`, content);
}

/**
 * Endpoints for single sign-on. The mock server also simulates the identity provider, whose page only asks for the
 * account.
 */
export const singleSignOn = [
  openRoute(
    'POST /api/v1/auth/sso/initiate',
    { body: z.strictObject({ business_id: id, provider_id: id, app_redirect_uri: text }) },
    ({ company, body }) => {
      const provider = findProvider(company, body.business_id, body.provider_id);
      const redirectUri = chooseRedirect(provider, body.app_redirect_uri);
      const state = randomBytes(16).toString('base64url');
      const code = attempts(company).issue({ provider, redirectUri, state });
      return {
        authorization_url: `${company.address}/sso/authorize?attempt=${code}`,
        state,
        app_redirect_uri: redirectUri,
      };
    },
  ),

  openRoute('GET /sso/authorize', { query: z.strictObject({ attempt: text }) }, ({ company, query }) => {
    const attempt = attempts(company).peek(query.attempt);
    return attempt
      ? page(providerPage(company, query.attempt, attempt))
      : page(pageFrame(company, 'This sign-in has expired', '<p>Go back to the application and try again.</p>'), 410);
  }),

  openRoute(
    'POST /sso/authorize',
    { body: z.strictObject({ attempt: text, account: id, answer: z.enum(['continue', 'cancel']) }) },
    ({ company, body }) => {
      const attempt = attempts(company).take(body.attempt);
      const person = company.people.get(body.account);
      if (!attempt || !person) return refuse(410, 'expired', 'This sign-in has expired.');
      const result: Record<string, string> =
        body.answer === 'continue'
          ? { code: grants(company).issue({ attempt, person }) }
          : { error: 'access_denied', error_description: 'The sign-in was cancelled.' };
      return redirect(`${attempt.redirectUri}?${new URLSearchParams({ ...result, state: attempt.state })}`);
    },
  ),

  openRoute(
    'POST /api/v1/auth/sso/exchange',
    { body: z.strictObject({ business_id: id, provider_id: id, code: text, state: text }) },
    ({ company, body }) => {
      findProvider(company, body.business_id, body.provider_id);
      const grant = grants(company).take(body.code);
      if (!grant || grant.attempt.provider.id !== body.provider_id) {
        return refuse(400, 'invalid_code', 'This sign-in code is not valid any more.');
      }
      if (grant.attempt.state !== body.state) return refuse(400, 'invalid_state', 'This sign-in was not started here.');
      if (grant.person.refusal) return refuse(403, 'user_not_authorized', 'This account may not sign in.');
      return signInPayload(company, grant.person);
    },
  ),
];
