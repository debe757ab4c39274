/*
 * Converts the server's sign-in payloads into the two shapes that discovery works with: a
 * candidate company to choose from, and the company that the user signs in to. A candidate gets
 * its address either from the server or by a guess from its subdomain, and `hostVerified` records
 * which. pinCompany relies on that flag, because it compares the candidate's id with the id from
 * the login config only for guessed addresses.
 */
import { hostFromUrl, tenantDiscoveryHost } from '../foundation/identity/discovery';
import type {
  BusinessLookupItemPayload,
  BusinessMatchPayload,
  LoginBusinessPayload,
  LoginConfigPayload,
  SsoProviderPayload,
} from '../server/apiSchemas/signIn';

export interface CompanyMatch {
  id: string;
  name: string;
  subdomain: string;
  host: string;
  logoUrl: string | null;
  /** Shown below the name, to distinguish companies with the same name. */
  meta: string | null;
  /** False when the app has guessed `host` from the subdomain. This address may belong to another company. */
  hostVerified: boolean;
}

/** The company that the user signs in to. */
export interface Tenant {
  /**
   * A string like CompanyMatch.id, since pinCompany compares the two with `!==`.
   */
  businessId: string;
  name: string;
  host: string;
  subdomain: string | null;
  logoUrl: string | null;
  providers: SsoProviderPayload[];
  forgotPasswordEnabled: boolean;
  branding?: LoginBusinessPayload['branding'];
}

export function toEmailMatch(business: BusinessMatchPayload): CompanyMatch {
  const host = hostFromUrl(business.api_base_url ?? '');
  return {
    id: String(business.id),
    name: business.name || business.subdomain,
    subdomain: business.subdomain,
    host: host || tenantDiscoveryHost(business.subdomain),
    logoUrl: business.logo_url ?? null,
    meta: null,
    hostVerified: Boolean(host),
  };
}

export const toSearchMatch = (business: BusinessLookupItemPayload): CompanyMatch => ({
  id: String(business.id),
  name: business.name || business.subdomain,
  subdomain: business.subdomain,
  host: tenantDiscoveryHost(business.subdomain),
  logoUrl: business.logo_url ?? null,
  meta: business.industry?.trim() || business.timezone?.trim() || null,
  hostVerified: false,
});

/**
 * Returns null when the config has no business. Password reset counts as enabled unless the server
 * sends an explicit false.
 */
export function toTenant(host: string, { business, login_methods }: LoginConfigPayload): Tenant | null {
  if (!business) return null;
  return {
    businessId: String(business.id),
    name: business.name || business.subdomain || host,
    host,
    subdomain: business.subdomain ?? null,
    logoUrl: business.logo_url ?? null,
    providers: login_methods?.sso_providers ?? [],
    forgotPasswordEnabled: login_methods?.email_password?.forgot_password_enabled !== false,
    ...(business.branding ? { branding: business.branding } : {}),
  };
}
