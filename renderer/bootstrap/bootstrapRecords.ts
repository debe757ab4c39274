import type { RailAppKey } from '../server/apiSchemas/desktop';

export interface RailApp {
  key: RailAppKey;
  slug: string | null;
  enabled: boolean;
  /** True when the user may open the app. */
  accessible: boolean;
  denialReason: string | null;
}

/** The apps on the rail, which is the column of app buttons, in their order. */
export interface Rail {
  landing: RailAppKey | null;
  apps: RailApp[];
}

export interface BootstrapUser {
  id: number;
  name: string | null;
  firstName: string | null;
  email: string | null;
  avatarUrl: string | null;
  admin: boolean;
  timeZone?: string | null;
}

export interface BootstrapBusiness {
  id: number;
  name: string | null;
  subdomain: string | null;
  logoUrl: string | null;
  appsMarketplacePath: string;
}

/** The initial configuration of each feature. It is not checked here, because each feature checks its own. */
export interface BootstrapApps {
  chat: unknown;
  ask_ai: unknown;
  ai_notepad: { config: unknown; preferences: unknown } | null;
  recorder: unknown;
  drive: unknown;
}

export interface Bootstrap {
  rail: Rail;
  user: BootstrapUser;
  business: BootstrapBusiness;
  apps: BootstrapApps;
  branding: unknown;
  realtime: { pusher: Record<string, unknown> | null } | null;
}

/**
 * The part of the bootstrap response that is stored on this computer. It is shown at the next start until the server
 * responds.
 */
export interface RememberedBootstrap extends Pick<Bootstrap, 'rail' | 'user' | 'business' | 'branding'> {
  domain: string;
  userId: string;
  rememberedAt: number;
}
