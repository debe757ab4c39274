/*
 * Provides the person who writes the assistant's chat messages, and tells whether a company has
 * the assistant. Callers compare authors with this record by identity, so they count on perCompany
 * to return the same object each time.
 */
import type { Company } from '../../company/Company';
import { perCompany } from '../../company/perCompany';
import type { Person } from '../../company/records';

/** The author of the assistant's chat messages. Users can't search for, invite or call it. */
export const chatAccount = perCompany(
  (company): Person => ({
    id: company.nextId(),
    name: 'Ask AI',
    email: `ask-ai@${company.seed.subdomain}.example`,
    title: 'Assistant',
    password: null,
    refusal: null,
    admin: false,
    portrait: null,
    timeZone: company.seed.timeZone,
    shift: null,
    status: null,
  }),
);

/**
 * A missing setting counts as off, as does anything other than true.
 */
export const hasAskAi = (company: Company): boolean => company.seed.apps.ask_ai === true;

export const chatAccountPayload = (company: Company) =>
  hasAskAi(company)
    ? {
        id: chatAccount(company).id,
        name: 'Ask AI',
        avatar_url: null,
        avatar_updated_at: null,
        description: 'Assistant',
      }
    : null;
