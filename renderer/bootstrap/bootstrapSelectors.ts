import { AppNav } from '../foundation/session/AppNav';
import type { RootState } from '../foundation/store/store';
import type { RailAppKey } from '../server/apiSchemas/desktop';
import type {
  BootstrapApps,
  BootstrapBusiness,
  BootstrapUser,
  Rail,
  RailApp,
  RememberedBootstrap,
} from './bootstrapRecords';

type RailSource = 'server' | 'legacy' | 'remembered' | 'skeleton';

const isReady = ({ desktopBootstrap }: RootState) => desktopBootstrap.status === 'ready';

const selectBootstrapStatus = (state: RootState) => state.desktopBootstrap.status;
export const selectBootstrapSettled = (state: RootState) =>
  ['ready', 'unsupported', 'failed'].includes(selectBootstrapStatus(state));

/** Null when nothing is stored, or when the stored data belongs to another user. */
export function selectRememberedBootstrap({ auth, desktopBootstrap }: RootState): RememberedBootstrap | null {
  const { remembered } = desktopBootstrap;
  const isOwn = !auth.currentUserId || String(auth.currentUserId) === remembered?.userId;
  return isOwn ? remembered : null;
}

/**
 * Returns where the list of apps on the rail comes from. "legacy" means that there is no list, and each feature uses
 * its own configuration to decide whether its button is shown.
 */
export function selectRailSource(state: RootState): RailSource {
  const { status, attemptsFailed, waitedPastSkeleton } = state.desktopBootstrap;
  if (status === 'ready') return 'server';
  if (status === 'unsupported') return 'legacy';
  if (selectRememberedBootstrap(state)) return 'remembered';
  return status === 'failed' || attemptsFailed > 0 || waitedPastSkeleton ? 'legacy' : 'skeleton';
}

export function selectRail(state: RootState): Rail | null {
  const source = selectRailSource(state);
  if (source === 'server') return state.desktopBootstrap.rail ?? null;
  return source === 'remembered' ? (selectRememberedBootstrap(state)?.rail ?? null) : null;
}

export const selectRailApp =
  (key: RailAppKey) =>
  (state: RootState): RailApp | null =>
    selectRail(state)?.apps.find((app) => app.key === key) ?? null;

const isSwitchedOff = (key: RailAppKey) => key === 'drive' && !AppNav.Get().useDrive;

/**
 * True when the user may open the app. Null when the server has sent no list of apps. The feature's own configuration
 * then decides.
 */
export const selectAppAccessible =
  (key: RailAppKey) =>
  (state: RootState): boolean | null => {
    if (isSwitchedOff(key)) return false;
    return selectRail(state) ? selectRailApp(key)(state)?.accessible === true : null;
  };

export const selectChatAppAccessible = (state: RootState) => selectAppAccessible('chat')(state) ?? true;
export const selectRailAppKeys = (state: RootState) => selectRail(state)?.apps.map(({ key }) => key) ?? null;

export function selectLandingApp(state: RootState): RailAppKey | null {
  const rail = selectRail(state);
  if (!rail?.landing || !isSwitchedOff(rail.landing)) return rail?.landing ?? null;
  return rail.apps.find(({ key, accessible }) => accessible && !isSwitchedOff(key))?.key ?? null;
}

export const selectNoAppsEnabled = (state: RootState) => selectRail(state) !== null && selectLandingApp(state) === null;

/**
 * True when the list of apps should be requested again: either no app is enabled, or the server could not check the
 * access to some apps.
 */
export function selectRailIncomplete(state: RootState): boolean {
  const { rail } = state.desktopBootstrap;
  if (!isReady(state) || !rail) return false;
  return rail.landing === null || rail.apps.some(({ denialReason }) => denialReason === 'unavailable');
}

/**
 * Returns the configuration of a feature. Null when the feature is off for this user. Undefined while the bootstrap
 * response is missing. The feature must then request its configuration itself.
 */
export const selectBootstrapAppConfig =
  <Key extends keyof BootstrapApps>(key: Key) =>
  (state: RootState): BootstrapApps[Key] | null | undefined =>
    isReady(state) ? (state.desktopBootstrap.apps?.[key] ?? null) : undefined;

export const selectBootstrapBranding = (state: RootState): unknown =>
  isReady(state) ? (state.desktopBootstrap.branding ?? null) : undefined;
export const selectRememberedBranding = ({ desktopBootstrap }: RootState): unknown =>
  desktopBootstrap.remembered?.branding ?? null;

export const selectBootstrapUser = (state: RootState): BootstrapUser | null =>
  (isReady(state) && state.desktopBootstrap.user) || selectRememberedBootstrap(state)?.user || null;
export const selectBootstrapBusiness = (state: RootState): BootstrapBusiness | null =>
  (isReady(state) && state.desktopBootstrap.business) || selectRememberedBootstrap(state)?.business || null;
