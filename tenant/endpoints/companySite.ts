/*
 * Serves the two pages that take a browser from sign-in to the chat. `GET /` looks up a person by
 * the token in the request: a person found gets the start page, while no person gets the sign-in
 * form. The form posts to `SIGN_IN`, whose handler checks the account, opens a web session and
 * redirects back to `/` with the session in a cookie.
 */
import { z } from 'zod';
import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { text } from '../http/fields';
import { readToken } from '../http/handleRequest';
import { page, Reply } from '../http/Reply';
import { openRoute } from '../http/route';
import { escapeHtml, pageFrame } from '../pages/pageFrame';
import { WEB_CHAT } from '../pages/webChatFile';
import { findAccount } from './signIn';

const SIGN_IN = '/users/sign_in';

/**
 * Inserts `words` into the markup unchanged, so a caller must escape whatever does not come from a
 * literal, as `GET /` does with the company's name.
 */
const signInPage = (company: Company, words: string) =>
  page(
    pageFrame(
      company,
      'Sign in',
      `<p>${words}</p>
  <form method="post" action="${SIGN_IN}">
    <label for="email">Email</label>
    <input id="email" name="email" autocomplete="username" autofocus>
    <label for="password">Password</label>
    <input id="password" name="password" type="password" autocomplete="current-password">
    <div class="actions"><button class="main">Sign in</button></div>
  </form>`,
    ),
  );

/**
 * Returns the page that opens the web version of the chat. The chat takes the user's access token and refresh token
 * from this page.
 */
function startPage(company: Company, me: Person) {
  const { access_token, refresh_token } = company.sessions.open(me);
  // These keys become properties of `window` on the start page, so renaming one changes what the
  // chat can find there.
  const handOver = { _the_morel: access_token, current_user_id: me.id };
  return page(
    pageFrame(
      company,
      `Hello, ${me.name}`,
      `<p>The web site of the company would stand here.</p>
  <div class="actions"><button class="main" onclick="window.open('${WEB_CHAT}app.html', 'webchat')">Open the chat</button></div>
  <script>
    Object.assign(window, ${JSON.stringify(handOver)});
    localStorage.setItem('RefreshToken', '${escapeHtml(refresh_token)}');
  </script>`,
    ),
  );
}

/**
 * Turns an exception from the session lookup into null, so that a request without a usable token
 * leads to the sign-in form and not to an error.
 */
function personOf(company: Company, token: string): Person | null {
  try {
    return company.sessions.personOf(token);
  } catch {
    return null;
  }
}

/** Endpoints for the pages of the company's website that the web version of the chat needs. */
export const companySite = [
  openRoute('GET /', {}, ({ company, request }) => {
    const me = personOf(company, readToken(request));
    return me ? startPage(company, me) : signInPage(company, `To the web site of ${escapeHtml(company.seed.name)}`);
  }),

  openRoute(`POST ${SIGN_IN}`, { body: z.strictObject({ email: text, password: text }) }, ({ company, body }) => {
    const person = findAccount(company, body.email);
    // An unknown email, an account without a password, a refused account and a wrong password all
    // get the same answer, so the page does not tell them apart. The first test also rules out a
    // null `person` for the tests after it.
    if (!person?.password || person.refusal || person.password !== body.password) {
      return signInPage(company, 'The email or the password is wrong.');
    }
    const cookie = `_morel_session_id=${company.sessions.openWeb(person)}; Path=/; Secure; HttpOnly; SameSite=Lax`;
    return new Reply(302, undefined, { location: '/', 'set-cookie': cookie });
  }),
];
