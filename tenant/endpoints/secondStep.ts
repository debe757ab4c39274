import { z } from 'zod';
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Person } from '../company/records';
import { text } from '../http/fields';
import { page, redirect } from '../http/Reply';
import { route } from '../http/route';
import { pageFrame } from '../pages/pageFrame';

const PAGE = '/users/second_step';
/** The sign-in code that always works here. A real server would send the user a new code each time. */
const CODE = '246810';

const waiting = perCompany(() => new Set<Person>());

export const isCodePending = (company: Company, person: Person): boolean => waiting(company).has(person);

/**
 * Returns the fields that make the client ask for a code after a sign-in by link. Empty for users who don't need a
 * code.
 */
export function codeRequestFields(company: Company, person: Person) {
  const isAsked = Object.values(company.seed.people).some((seed) => seed.secondStep && seed.email === person.email);
  if (!isAsked) return {};
  waiting(company).add(person);
  return { two_factor_auth: 'code', enable_two_fa_settings: 'true', auth_url: PAGE };
}

const codePage = (company: Company, words: string) =>
  page(
    pageFrame(
      company,
      'One more step',
      `<p>${words}</p>
  <form method="post" action="${PAGE}">
    <label for="code">Code</label>
    <input id="code" name="code" inputmode="numeric" autocomplete="one-time-code" autofocus>
    <div class="actions"><button class="main">Continue</button></div>
  </form>`,
    ),
  );

/** Endpoints for the page on which some users must enter a code after a sign-in by link. */
export const secondStep = [
  route(`GET ${PAGE}`, {}, ({ company }) =>
    codePage(company, `A real company would send you a code now. Here it is always ${CODE}.`),
  ),

  route(`POST ${PAGE}`, { body: z.strictObject({ code: text }) }, ({ company, me, body }) => {
    if (body.code.trim() !== CODE) return codePage(company, 'This is not the code. Try again.');
    waiting(company).delete(me);
    return redirect('/');
  }),
];
