import type { RailAppKey } from '../server/apiSchemas/desktop';

export interface RailApp {
  key: RailAppKey;
  slug: string | null;
  enabled: boolean;
  /** True when the user may open it. */
  accessible: boolean;
  denialReason: string | null;
}

/** The entries on the rail, in their order. */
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

/** The initial configuration of each feature, which checks its own part. */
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

/** Shown at the next start until the server responds. */
export interface RememberedBootstrap extends Pick<Bootstrap, 'rail' | 'user' | 'business' | 'branding'> {
  domain: string;
  userId: string;
  rememberedAt: number;
}
