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

/** The complete state of updates. The host sends it to the main page after every change. */
export interface UpdateState {
  phase: UpdatePhase;
  policy: UpdatePolicy;
  currentVersion: string;
  channel: 'production' | 'qa' | null;
  availableVersion: string | null;
  /** Percent. Null when nothing is being downloaded, and on macOS, where the progress is unknown. */
  progress: number | null;
  error: UpdateFailure | null;
  /** True while a call or a recording delays updates. */
  held: boolean;
  lastCheckedAt: number | null;
  /** The minimum version when this app is too old. Null when no update is required. */
  requiredVersion: string | null;
  /** True while the app prepares to restart into the new version, which can take seconds. */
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

/**
 * Returns how to show a required update: as a notice, or by blocking the window if the user can download or install the
 * update now.
 */
export function updateBannerDecision(state: UpdateState): 'none' | 'notice' | 'block' {
  const { phase, policy, held, requiredVersion } = state;
  if (!requiredVersion || policy === 'off') return 'none';
  if (policy === 'managed' || held) return 'notice';
  if (policy === 'download') return phase === 'available' ? 'block' : 'notice';
  return phase === 'ready' || phase === 'needs-password' ? 'block' : 'notice';
}
