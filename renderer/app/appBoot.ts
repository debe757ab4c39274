import { log } from '../foundation/log/log';

const RAIL_RETRY_MS = 300_000;
const INCOMPLETE_RETRY_MS = 30_000;

/**
 * The state that decides which features can start. The `bootstrap` fields describe the first request after a sign-in,
 * which returns the user's apps and the configuration of each feature.
 */
export interface AppBootState {
  isLoggedIn: boolean;
  sessionId: string | null;
  currentUserId: number | string;
  isOnline: boolean;
  serverDown: boolean;
  bootstrapStatus: string;
  bootstrapSettled: boolean;
  bootstrapHydratedAt: number | null;
  railIncomplete: boolean;
}

/**
 * Starts one feature after a sign-in. Runs again after a failure, and when the server has sent a newer configuration.
 */
export interface BootStep {
  name: string;
  run: () => unknown;
  /** True when the step must wait for the ID of the signed-in user. */
  needsUser?: boolean;
  /**
   * True while the feature's configuration is missing. `run` is then called again until the configuration has loaded.
   */
  isMissing?: () => boolean;
  /** Called when a lost connection is back, so that a running feature can load the data that it missed. */
  reconnected?: () => unknown;
}

interface AppBootOperations {
  hydrateDesktopBootstrap: () => unknown;
  applyLanding: () => unknown;
  /** The steps that start the features, in this order. */
  steps: readonly BootStep[];
}

/**
 * Starts the features after a sign-in, as soon as the request for their configuration has finished. Starts them again
 * when the server sends a newer configuration.
 */
export function createAppBoot(getState: () => AppBootState, operations: AppBootOperations) {
  const booted = new Set<BootStep>();
  let _desktopHydrated = false;
  let _bootedForHydratedAt: number | null = null;
  let _emptyRailTimer: ReturnType<typeof setInterval> | undefined;
  let incompleteTimer: ReturnType<typeof setInterval> | undefined;

  const isSignedIn = () => getState().isLoggedIn && Boolean(getState().sessionId);

  /** Calls `onFailure` when `run` throws or its promise rejects, so that the step can run again later. */
  function attempt(name: string, run: () => unknown, onFailure: () => void): void {
    const fail = (failure: unknown) => {
      onFailure();
      log.error(`[App] ${name}: ${(failure as Error | null)?.message ?? failure}`);
    };
    try {
      const outcome = run();
      if (outcome instanceof Promise) outcome.catch(fail);
    } catch (failure) {
      fail(failure);
    }
  }

  function maybeHydrateDesktop(): void {
    if (_desktopHydrated || !isSignedIn()) return;
    _desktopHydrated = true;
    attempt('hydrateDesktopBootstrap', operations.hydrateDesktopBootstrap, () => {
      _desktopHydrated = false;
    });
  }

  function maybeBootApps(): void {
    const { bootstrapSettled, bootstrapHydratedAt, currentUserId } = getState();
    if (!bootstrapSettled || !isSignedIn()) return;
    if (bootstrapHydratedAt && bootstrapHydratedAt !== _bootedForHydratedAt) {
      _bootedForHydratedAt = bootstrapHydratedAt;
      booted.clear();
      operations.applyLanding();
    }
    for (const step of operations.steps) {
      if (booted.has(step) || (step.needsUser && !currentUserId)) continue;
      booted.add(step);
      attempt(step.name, step.run, () => booted.delete(step));
    }
  }

  function watchRail(): void {
    if (!getState().railIncomplete) {
      clearInterval(_emptyRailTimer);
      _emptyRailTimer = undefined;
    } else _emptyRailTimer ??= setInterval(operations.hydrateDesktopBootstrap, RAIL_RETRY_MS);
  }

  const isIncomplete = () =>
    getState().bootstrapStatus === 'failed' || operations.steps.some((step) => booted.has(step) && step.isMissing?.());

  /**
   * While configuration is missing, requests it again at regular intervals. This is needed when the app was started
   * during an outage, because no event then reports that the server is back.
   */
  function watchIncomplete(): void {
    if (!isIncomplete()) {
      clearInterval(incompleteTimer);
      incompleteTimer = undefined;
    } else {
      incompleteTimer ??= setInterval(() => {
        if (isIncomplete() && getState().isOnline) connectionCameBack();
      }, INCOMPLETE_RETRY_MS);
    }
  }

  function connectionCameBack(): void {
    const { bootstrapStatus, railIncomplete } = getState();
    if (bootstrapStatus === 'failed' || railIncomplete) operations.hydrateDesktopBootstrap();
    for (const step of operations.steps) if (step.isMissing?.()) booted.delete(step);
    maybeBootApps();
  }

  function stop(): void {
    clearInterval(_emptyRailTimer);
    clearInterval(incompleteTimer);
    _emptyRailTimer = undefined;
    incompleteTimer = undefined;
  }

  function signedOut(): void {
    _desktopHydrated = false;
    _bootedForHydratedAt = null;
    booted.clear();
    stop();
  }

  function start(): void {
    maybeHydrateDesktop();
    maybeBootApps();
  }

  function changed(previous: AppBootState): void {
    const state = getState();
    const differs = (...names: Array<keyof AppBootState>) => names.some((name) => state[name] !== previous[name]);
    if (previous.isLoggedIn && !state.isLoggedIn) {
      signedOut();
      return;
    }
    if (differs('isLoggedIn', 'sessionId', 'currentUserId')) start();
    if (differs('bootstrapStatus', 'bootstrapHydratedAt')) maybeBootApps();
    watchRail();
    watchIncomplete();
    if ((state.isOnline && !previous.isOnline) || (!state.serverDown && previous.serverDown)) {
      const started = operations.steps.filter((step) => booted.has(step) && !step.isMissing?.());
      connectionCameBack();
      if (!state.isOnline || state.serverDown) return;
      for (const { name, reconnected } of started) if (reconnected) attempt(name, reconnected, () => {});
    }
  }

  return { start, changed, stop };
}
