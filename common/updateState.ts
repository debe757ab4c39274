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
  /** Percent; null when the size of the download is not known. */
  progress: number | null;
  error: UpdateFailure | null;
  /** True while a call or a recording delays updates. */
  held: boolean;
  lastCheckedAt: number | null;
  /** The lowest version that the update feed still accepts. Set only when it no longer accepts the running version. */
  requiredVersion: string | null;
  /** True when a restart into the new version has begun. The installer is checked first, which takes seconds. */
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
 * Decides how to show a required update. It blocks the window only when the user can download or install it now.
 * Otherwise, a notice is enough.
 */
export function updateBannerDecision(state: UpdateState): 'none' | 'notice' | 'block' {
  const { phase, policy, held, requiredVersion } = state;
  if (!requiredVersion || policy === 'off') return 'none';
  if (policy === 'managed' || held) return 'notice';
  if (policy === 'download') return phase === 'available' ? 'block' : 'notice';
  return phase === 'ready' || phase === 'needs-password' ? 'block' : 'notice';
}
