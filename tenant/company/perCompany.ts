import type { Company } from './Company';

/** State that one family of endpoints keeps for each company, made when it is first asked for. */
export function perCompany<State>(make: (company: Company) => State): (company: Company) => State {
  const states = new WeakMap<Company, State>();
  return (company) => {
    let state = states.get(company);
    if (state === undefined) {
      state = make(company);
      states.set(company, state);
    }
    return state;
  };
}
