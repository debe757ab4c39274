/*
 * Helps a client that has no session yet to find a company and learn how to sign in there. The
 * lookups go through all of `companies`: by a person's email, by a part of the company's name, or
 * by the host that the client was given. A search by email without a match returns an empty list,
 * while the other two refuse with a 404.
 */
import { z } from 'zod';
import type { Company } from '../company/Company';
import { text } from '../http/fields';
import { refuse } from '../http/refuse';
import { openRoute } from '../http/route';

/**
 * Compares just the part before the first dot, in lower case, so "Acme.localhost:3000" is looked
 * up as "acme". A host without a dot is used whole.
 */
function findByHost(companies: Company[], host: string): Company | undefined {
  const label = host.toLowerCase().split('.')[0] ?? '';
  return companies.find((company) => company.hasSubdomain(label));
}

/**
 * Replaces a company's former name in a host with its current name, so that "acme-camping.localhost" becomes
 * "acme.localhost".
 */
const presentHost = (company: Company, host: string): string => host.replace(/^[^.]+/, company.seed.subdomain);

/** Finds a user's company and its sign-in options. */
export const discovery = [
  openRoute('GET /healthcheck', {}, () => ({ status: 'ok' })),
  /** A public file that clients request to check their internet connection. */
  openRoute('GET /ok.json', {}, () => ({ ok: true })),

  openRoute(
    'POST /api/v1/businesses/by_email',
    { body: z.strictObject({ email: text.min(1) }) },
    ({ companies, body }) => {
      // Only the requested address is put in lower case here, so a match needs the stored address
      // to be in lower case too.
      const email = body.email.toLowerCase();
      const found = companies.filter((company) =>
        [...company.people.values()].some((person) => person.email === email),
      );
      return {
        businesses: found.map((company) => ({
          id: company.seed.id,
          name: company.seed.name,
          subdomain: company.seed.subdomain,
          logo_url: null,
          api_base_url: company.address,
          primary_host: company.host,
          hosts: [company.host],
        })),
        total_count: found.length,
      };
    },
  ),

  openRoute(
    'GET /api/v1/businesses/lookup',
    { query: z.strictObject({ company_name: text }) },
    ({ companies, query }) => {
      const name = query.company_name.trim().toLowerCase();
      // Every name includes the empty string, so without the test of `name` a search for blanks
      // would return all companies. With it, such a search ends in the 404 below. A search for "
      // CAMP " finds "Acme Camping".
      const found = companies.filter((company) => name && company.seed.name.toLowerCase().includes(name));
      if (!found.length) return refuse(404, 'not_found', 'No company has this name.');
      return {
        businesses: found.map(({ seed }) => ({
          id: seed.id,
          name: seed.name,
          subdomain: seed.subdomain,
          logo_url: null,
          industry: seed.industry,
          timezone: seed.timeZone,
        })),
        total_count: found.length,
        search_term: query.company_name,
      };
    },
  ),

  openRoute('GET /api/v1/auth/login_config', { query: z.strictObject({ domain: text }) }, ({ companies, query }) => {
    const company = findByHost(companies, query.domain);
    if (!company) return refuse(404, 'business_not_found', 'No company answers at this address.');
    const { seed } = company;
    // Answers with the current name even if the client asked by a former one. For
    // "acme-camping.localhost", `hosts` holds "acme.localhost" and then the requested host. If
    // both are the same text, the set leaves one entry.
    const host = presentHost(company, query.domain);
    return {
      business: {
        id: seed.id,
        name: seed.name,
        subdomain: seed.subdomain,
        logo_url: null,
        timezone: seed.timeZone,
        primary_host: host,
        hosts: [...new Set([host, query.domain])],
        branding: { primary_button_color: seed.theme.brand_primary, status_success_color: seed.theme.brand_success },
      },
      login_methods: {
        email_password: { enabled: true, forgot_password_enabled: true },
        sso_providers: seed.signOnProviders.map((provider) => ({
          id: provider.id,
          provider_type: provider.type,
          provider_name: provider.name,
          enabled: provider.enabled ?? true,
          mobile_supported: provider.mobileSupported ?? true,
        })),
      },
    };
  }),
];
