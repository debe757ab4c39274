export const updatePhases = [
  'idle',
  'checking',
  'up-to-date',
  'available',
  'needs-password',
  'downloading',
  'ready',
  'paused',
  'error',
] as const;
export const updatePolicies = ['auto', 'managed', 'download', 'off'] as const;

export type UpdatePhase = (typeof updatePhases)[number];
type UpdatePolicy = (typeof updatePolicies)[number];
export type UpdateFailure = 'offline' | 'server' | 'download' | 'disk' | 'install';

/** The host's one update record, pushed whole to the main page after every change. */
export interface UpdateState {
  phase: UpdatePhase;
  policy: UpdatePolicy;
  currentVersion: string;
  channel: 'production' | 'qa' | null;
  availableVersion: string | null;
  /** Percent; null when the size of the download is not known. */
  progress: number | null;
  error: UpdateFailure | null;
  /** Updates wait while a call or a recording runs. */
  held: boolean;
  lastCheckedAt: number | null;
  /** The lowest version that the feed still accepts, while this one is below it. */
  requiredVersion: string | null;
  /** A restart into the new version has begun. Its installer is looked at first, which takes seconds. */
  isRestarting?: boolean;
}

export function isUpdateState(value: unknown): value is UpdateState {
  if (typeof value !== 'object' || value === null) return false;
  const state = value as Partial<UpdateState>;
  return (
    updatePhases.includes(state.phase as UpdatePhase) &&
    updatePolicies.includes(state.policy as UpdatePolicy) &&
    typeof state.currentVersion === 'string' &&
    typeof state.held === 'boolean' &&
    (state.requiredVersion == null || typeof state.requiredVersion === 'string')
  );
}

/** A required update blocks the window only where the person can do something about it. */
export function updateBannerDecision(state: UpdateState): 'none' | 'notice' | 'block' {
  const { phase, policy, held, requiredVersion } = state;
  if (!requiredVersion || policy === 'off') return 'none';
  if (policy === 'managed' || held) return 'notice';
  if (policy === 'download') return phase === 'available' ? 'block' : 'notice';
  return phase === 'ready' || phase === 'needs-password' ? 'block' : 'notice';
}
