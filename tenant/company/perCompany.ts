import type { Company } from './Company';

/** Returns a function that keeps separate state for each company. `make` creates the state when it is first needed. */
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
