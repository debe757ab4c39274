/*
 * Converts the checked server response into the records that the store and the selectors use.
 * Optional values that are missing become null, and rail apps with unknown keys are dropped, so
 * later code meets only keys from `RAIL_APP_KEYS`. It reads and changes no shared state.
 */
import { type DesktopBootstrapPayload, RAIL_APP_KEYS, type RailAppKey } from '../server/apiSchemas/desktop';
import type { Bootstrap, Rail, RailApp } from './bootstrapRecords';

const isKnownKey = (key: string | null): key is RailAppKey => RAIL_APP_KEYS.includes(key as RailAppKey);

function normalizeRail({ landing, apps }: DesktopBootstrapPayload['rail']): Rail {
  const known = apps.flatMap(({ key, slug, enabled, accessible, denial_reason }): RailApp[] =>
    isKnownKey(key) ? [{ key, slug: slug ?? null, enabled, accessible, denialReason: denial_reason ?? null }] : [],
  );
  const firstOpen = known.find(({ accessible }) => accessible)?.key ?? null;
  // A known start app is kept even if the user may not open it. With start app "future" and the
  // apps "future", "drive" (denied) and "people", the result is "people".
  return { landing: isKnownKey(landing) ? landing : firstOpen, apps: known };
}

export function normalizeBootstrap(answer: DesktopBootstrapPayload): Bootstrap {
  const { user, business, apps, realtime } = answer;
  const notepad = apps.ai_notepad;
  // A blank `time_zone_iana` such as " " counts as missing, and `time_zone` is used. An empty
  // marketplace path also gets the default, which is why `||` is used there instead of `??`.
  return {
    rail: normalizeRail(answer.rail),
    user: {
      id: user.id,
      name: user.name ?? null,
      firstName: user.first_name ?? null,
      email: user.email ?? null,
      avatarUrl: user.avatar_url ?? null,
      admin: user.admin === true,
      timeZone: user.time_zone_iana?.trim() ? user.time_zone_iana : (user.time_zone ?? null),
    },
    business: {
      id: business.id,
      name: business.name ?? null,
      subdomain: business.subdomain ?? null,
      logoUrl: business.logo_url ?? null,
      appsMarketplacePath: business.apps_marketplace_path || '/admin/app_marketplace',
    },
    apps: {
      chat: apps.chat ?? null,
      ask_ai: apps.ask_ai ?? null,
      ai_notepad: notepad ? { config: notepad.config ?? null, preferences: notepad.preferences ?? null } : null,
      recorder: apps.recorder ?? null,
      drive: apps.drive ?? null,
    },
    branding: answer.branding ?? null,
    realtime: realtime ? { pusher: realtime.pusher ?? null } : null,
  };
}
