import { hostFromUrl, tenantDiscoveryHost } from '../foundation/identity/discovery';
import type {
  BusinessLookupItemPayload,
  BusinessMatchPayload,
  LoginBusinessPayload,
  LoginConfigPayload,
  SsoProviderPayload,
} from '../server/apiSchemas/signIn';

/** A company that the person may belong to. */
export interface CompanyMatch {
  id: string;
  name: string;
  subdomain: string;
  host: string;
  logoUrl: string | null;
  /** A second line that tells companies of one name apart. */
  meta: string | null;
  /** The server named the host; otherwise it was made from the subdomain and may be somebody else's. */
  hostVerified: boolean;
}

/** The company whose sign-in is shown. */
export interface Tenant {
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
