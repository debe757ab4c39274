import type { RailAppKey } from '../server/apiSchemas/desktop';

export interface RailApp {
  key: RailAppKey;
  slug: string | null;
  enabled: boolean;
  /** Whether the person may open the app. */
  accessible: boolean;
  denialReason: string | null;
}

/** The apps in the order in which the rail shows them. */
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

/** What each app starts with; the app checks its own section. */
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

/** What the next start shows before the server answers. */
export interface RememberedBootstrap extends Pick<Bootstrap, 'rail' | 'user' | 'business' | 'branding'> {
  domain: string;
  userId: string;
  rememberedAt: number;
}
