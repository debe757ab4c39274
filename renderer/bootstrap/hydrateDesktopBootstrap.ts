/*
 * Loads the bootstrap response into the store, with retries. `hydrateDesktopBootstrap` shares a
 * running request between callers, `ask` runs it and reports its progress to the slice, and
 * `takeResponse` stores and publishes the result. Every outcome is checked against the user,
 * domain and session for which the request was made, so that a late response can't reach another
 * user.
 */
import { applyUserTimeZone } from '../auth/applyUserTimeZone';
import { setCurrentUserId } from '../auth/authCreators';
import { log } from '../foundation/log/log';
import { atSessionEnd, sessionNumber } from '../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../foundation/store/store';
import type { DesktopBootstrapPayload } from '../server/apiSchemas/desktop';
import { retryWithBackoff } from '../server/transport/retryWithBackoff';
import { desktopBootstrapService } from './desktopBootstrapService';
import {
  bootstrapAttemptFailed,
  bootstrapFailed,
  bootstrapLoaded,
  bootstrapRequested,
  bootstrapUnsupported,
  bootstrapWaitedPastSkeleton,
} from './desktopBootstrapSlice';
import { normalizeBootstrap } from './normalizeBootstrap';
import { rememberBootstrap } from './rememberedBootstrap';

const BOOTSTRAP_SKELETON_WAIT_MS = 3000;
const TAG = '[desktopBootstrap]';

interface Identity {
  userId: string | null;
  domain: string | null;
}

const identityOf = ({ auth }: RootState): Identity => ({
  userId: auth.currentUserId ? String(auth.currentUserId) : null,
  domain: auth.domain ? auth.domain.toLowerCase() : null,
});

/**
 * An unknown value fits every other. User null fits user 7, but 7 does not fit 8. This matters
 * because the user's ID may first become known from the bootstrap response itself.
 */
const fits = (one: string | null, other: string | null) => !one || !other || one === other;
const isCompatible = (one: Identity, other: Identity) =>
  fits(one.userId, other.userId) && fits(one.domain, other.domain);

let inFlight: { identity: Identity; run: Promise<void> } | null = null;

// The next session must not join a request of the last one. The old run goes on, but `stillWanted`
// then rejects its result.
atSessionEnd(() => {
  inFlight = null;
});

function describeRail({ landing, apps }: DesktopBootstrapPayload['rail']): string {
  const entries = apps.map(({ key, accessible, denial_reason }) => (accessible ? key : `${key}(off:${denial_reason})`));
  return `${TAG} ready — landing=${landing} rail=${entries.join(',')}`;
}

const takeResponse =
  (response: DesktopBootstrapPayload): AppThunk =>
  (dispatch, getState) => {
    const bootstrap = normalizeBootstrap(response);
    const { rail, user, business, branding } = bootstrap;
    const { domain } = identityOf(getState());
    const userId = String(user.id);
    // A record without a domain could not be matched at the next start, so nothing is stored then.
    const remembered = domain ? { domain, userId, rememberedAt: Date.now(), rail, user, business, branding } : null;
    if (remembered) rememberBootstrap(remembered);
    dispatch(applyUserTimeZone(user.timeZone));
    dispatch(bootstrapLoaded({ ...bootstrap, remembered }));
    // The ID from the response fills a gap but doesn't replace a known ID.
    if (!getState().auth.currentUserId) dispatch(setCurrentUserId(user.id, user.name ?? '', user.avatarUrl ?? ''));
    log.info(describeRail(response.rail));
  };

const ask = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const token = getState().auth.sessionId;
  if (!token) return;
  const asked = identityOf(getState());
  const session = sessionNumber();
  // The session number catches a sign-out followed by a sign-in of the same user, which a
  // comparison of identities alone would miss.
  const stillWanted = () =>
    sessionNumber() === session && getState().auth.isLoggedIn !== false && isCompatible(identityOf(getState()), asked);
  dispatch(bootstrapRequested());
  const skeletonTimer = setTimeout(
    () => stillWanted() && dispatch(bootstrapWaitedPastSkeleton()),
    BOOTSTRAP_SKELETON_WAIT_MS,
  );
  try {
    const response = await retryWithBackoff({
      // The token is read again for each attempt, so a retry uses a newer one if there is one.
      attempt: () => desktopBootstrapService.load(getState().auth.sessionId ?? token),
      stillWanted,
      onFailure(failure, attempt) {
        log.error(`${TAG} failed (attempt ${attempt})`, (failure as Error)?.message ?? failure);
        if (stillWanted()) dispatch(bootstrapAttemptFailed());
      },
      reprobe() {
        if (getState().desktopBootstrap.status === 'failed') void dispatch(hydrateDesktopBootstrap());
      },
    });
    // This check comes before all dispatches, so that an outdated run leaves the status of the
    // current one unchanged.
    if (!stillWanted()) log.info(`${TAG} session changed while asking — answer dropped`);
    else if (!response) dispatch(bootstrapFailed());
    else if (response === 'unsupported') {
      log.info(`${TAG} server has no /desktop/bootstrap — booting per app`);
      dispatch(bootstrapUnsupported());
    } else dispatch(takeResponse(response));
  } catch (failure) {
    log.error(`${TAG} failed`, (failure as Error)?.message);
    if (stillWanted()) dispatch(bootstrapFailed());
  } finally {
    // A leftover timer could otherwise mark a later run as slow while that run is still loading.
    clearTimeout(skeletonTimer);
  }
};

/**
 * Requests the user's apps and the configuration of each feature. Simultaneous calls for the same user share one
 * request. Never rejects.
 */
export const hydrateDesktopBootstrap = (): AppThunk<Promise<void>> => (dispatch, getState) => {
  const identity = identityOf(getState());
  if (inFlight && isCompatible(inFlight.identity, identity)) return inFlight.run;
  const run = dispatch(ask()).finally(() => {
    // After a session end or a change of user, `inFlight` may already hold a newer run, which must
    // stay.
    if (inFlight?.run === run) inFlight = null;
  });
  inFlight = { identity, run };
  return run;
};
