/*
 * Puts the signed-in user's profile into the auth state and the people store, first from the API
 * cache and then from the server. Both sources pass through the same step, which ignores a profile
 * without an ID. A server response is first converted to the cached format and written to the
 * cache. The session number is compared after each wait, so a response or failure that arrives
 * after a change of session has no effect on the next one.
 */
import { versionedAssetUrl } from '../../foundation/addresses';
import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import { AppNav } from '../../foundation/session/AppNav';
import { atSessionEnd, sessionNumber } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { isCallAPI } from '../../foundation/utils/timing';
import { addUpdatePeopleData } from '../../people/addUpdatePeopleData';
import { apiEndpoints } from '../../server/apiEndpoints';
import { handleCommonErr } from '../../server/handleCommonErr';
import { transactions } from '../../server/transactions';
import { readApiCache, writeApiCache } from '../../server/transport/apiCache';
import { applyUserTimeZone, nonEmptyOr } from '../applyUserTimeZone';
import { setCurrentUserId } from '../authCreators';
import { authSliceActions } from '../authSlice';
import { asRecord, firstText } from '../session/serverErrorText';
import { parseUser } from './parseUser';

type Fields = Record<string, unknown>;

const CACHED = 'getme';
const FRESH_SECONDS = 8;
const TAG = '[auth action getMe]';

/** The `sessionNumber` for which the profile is being loaded. Undefined when no profile is being loaded. */
let runningIn: number | undefined;
/**
 * Time of the last usable server response. It is kept in memory only, so the first load after a
 * start asks the server even if the cache is filled.
 */
let readAt: number | undefined;

// Without this reset, the next user's first load could count as fresh because of the previous
// user's `readAt`.
atSessionEnd(() => {
  runningIn = undefined;
  readAt = undefined;
});

/** Converts the response of a newer server to the format in which profiles are cached. */
function toCachedProfile(response: Fields): Fields {
  if (response.user_profile || !response.user) return response;
  const user = asRecord(response.user);
  // Without the filter, a user with neither name would get a single space here instead of an empty
  // string.
  const joined = [user.first_name, user.last_name].filter(Boolean).join(' ');
  const photo = versionedAssetUrl(firstText(user.avatar_url) ?? '', user.avatar_updated_at as string);
  return {
    user_profile: {
      minimal_profile: {
        id: user.id,
        name: firstText(user.full_name, joined, user.email) ?? '',
        email: user.email,
        photo,
        image_url: photo,
        presence_option_id: 9,
        presence_string: '',
        custom_status: '',
        user_type: 'E',
        has_default_photo: !user.avatar_url,
        user_mention: user.email,
        active_at: Date.parse(String(user.last_activity_at)) || 0,
        first_name: user.first_name,
        last_name: user.last_name,
        uid: null,
      },
      gamification: null,
      user_custom_status: null,
      security_info: response.security_info ?? null,
      preferences: response.preferences ?? null,
      permissions: response.permissions ?? [],
      feature_flags: response.feature_flags ?? {},
    },
  };
}

/** Stores the user's profile, but not their presence, because the push connection has more recent data. */
export const storeOwnProfile =
  (profile: Fields, gamification: unknown): AppThunk =>
  (dispatch) => {
    const person = parseUser(profile, gamification);
    if (!person) return;
    // `toCachedProfile` sets `presence_option_id` to 9 whatever the server sent, so a presence
    // derived from it must not reach the people store.
    const { onlineState: _state, presenceId: _id, isDnd: _dnd, ...lasting } = person;
    dispatch(addUpdatePeopleData(lasting));
  };

const applyProfile =
  (entry: Fields): AppThunk =>
  (dispatch) => {
    const holder = asRecord(entry.user_profile);
    const profile = asRecord(holder.minimal_profile ?? entry);
    if (!profile.id) return;
    dispatch(storeOwnProfile(profile, holder.gamification ?? null));
    dispatch(authSliceActions.updateCurrentUser({ user: profile }));
    dispatch(setCurrentUserId(profile.id as number, profile.name as string, (profile.photo as string) ?? ''));
    if (KV.logEveryThing) log.logData(TAG, profile);
  };

const readProfile = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const startedUnder = sessionNumber();
  const response = asRecord(await transactions.getRequest(apiEndpoints.getMe, getState().auth.sessionId));
  // An empty response leaves `readAt` and the cache as they were, so it doesn't make the profile
  // count as fresh.
  if (sessionNumber() !== startedUnder || Object.keys(response).length === 0) return;
  // The time zone has to be read from the raw response, because `toCachedProfile` drops it.
  const { time_zone_iana, timezone } = asRecord(response.user);
  if (dispatch(applyUserTimeZone(nonEmptyOr(time_zone_iana, timezone)))) log.debug(TAG, 'time zone changed');
  const entry = toCachedProfile(response);
  readAt = Date.now();
  writeApiCache(CACHED, entry);
  dispatch(applyProfile(entry));
};

/** Loads the signed-in user's profile, first from the cache and then from the server. */
export const getMe = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const session = sessionNumber();
  // Compares session numbers instead of using a flag, so that a load left over from session 4
  // doesn't block the first load of session 5.
  if (runningIn === session) return;
  runningIn = session;
  try {
    if (!AppNav.Get().Domain) return;
    const cached = asRecord(readApiCache(CACHED));
    dispatch(applyProfile(cached));
    const isStale = readAt === undefined || isCallAPI(readAt, FRESH_SECONDS) || !cached.user_profile;
    if (getState().auth.isLoggedIn && isStale) await dispatch(readProfile());
  } catch (failure) {
    if (sessionNumber() === session) dispatch(handleCommonErr(failure, TAG));
  } finally {
    // If session 5 has started its own load in the meantime, the late end of session 4's load must
    // not clear that mark.
    if (runningIn === session) runningIn = undefined;
  }
};
