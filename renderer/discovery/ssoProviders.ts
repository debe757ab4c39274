import { isSsoEmbedded } from '../foundation/utils/buildSwitches';
import type { SsoProviderPayload } from '../server/apiSchemas/signIn';

/**
 * Sign-in providers that the app supports. The pages of those in `embeddedSsoTypes` can open in a window of the app
 * instead of the browser.
 */
const appSsoTypes: readonly string[] = ['google_oauth2', 'entra_id', 'vuzirodez', 'saml'];
const embeddedSsoTypes: readonly string[] = ['vuzirodez', 'google_oauth2', 'entra_id'];

export const isAppSsoProvider = ({ enabled, mobile_supported, provider_type }: SsoProviderPayload): boolean =>
  enabled !== false && mobile_supported !== false && appSsoTypes.includes(provider_type);

export const ssoProviderLabel = ({ provider_name, provider_type }: SsoProviderPayload): string =>
  provider_name?.trim() || provider_type;

export const runsEmbedded = (provider: SsoProviderPayload): boolean =>
  isSsoEmbedded() && isAppSsoProvider(provider) && embeddedSsoTypes.includes(provider.provider_type);
