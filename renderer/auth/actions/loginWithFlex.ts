import { Conf } from '../../foundation/config/Conf';
import { log } from '../../foundation/log/log';
import { AppNav } from '../../foundation/session/AppNav';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import { tabUserId } from '../../foundation/session/tabUserId';
import type { AppThunk } from '../../foundation/store/store';
import { changeTheme } from '../../foundation/theme/changeTheme';
import { createBrandingObj } from '../../foundation/theme/createBrandingObj';
import { sleep } from '../../foundation/utils/timing';
import { toggleUI } from '../../navigation/panelThunks';
import { readApiCache, writeApiCache } from '../../server/transport/apiCache';
import { configSuccess, setCurrentUserId } from '../authCreators';
import type { TenantConfigRecord } from '../domainConfig/tenantConfigFields';
import { storeOwnProfile } from '../profile/getMe';
import { getWebChatData } from '../session/olderEndpoints';
import type { SignedInUser } from '../session/signedInUser';
import { isTwoFactorPending } from '../twoFactorStep';
import { afterlogin } from './afterlogin';
import { signOutTab } from './signOutTab';

interface WebChatData {
  user?: SignedInUser;
  configurations?: Record<string, unknown> &
    Pick<NonNullable<TenantConfigRecord['configuration']>, 'branding_content_design_hash'>;
  branding?: NonNullable<TenantConfigRecord['configuration']>['branding'];
  community_id?: number;
}

const CACHED = 'webchatdata';
const REFRESH_AFTER_MS = 10_000;

function applyBranding({ branding, configurations }: WebChatData): void {
  const colours = branding?.appearance?.branding_ui_hash;
  if (colours) changeTheme(createBrandingObj(colours), branding, configurations?.branding_content_design_hash ?? null);
}

const signIn =
  (user: SignedInUser, { configurations = {}, community_id }: WebChatData): AppThunk =>
  (dispatch, getState) => {
    AppNav.Set('SocketURL', user.push_secondary_url ?? '');
    AppNav.Set('SessionHash', user.session_hash ?? '');
    AppNav.Set('UserID', String(user.id));
    const conf = new Conf(user);
    const facts = {
      MustChangePassword: conf.MustChangePassword,
      MustValidate2Fa: conf.MustValidate2Fa,
      enable2FASettings: configurations.enable_two_fa_settings === 'true',
      VuzirodezVersion: String(configurations.vuzirodez_version || '14.02'),
      CommunityId: community_id ?? null,
    };
    const { isLoggedIn, currentUserId } = getState().auth;
    const isAtWork = isLoggedIn && String(currentUserId) === String(user.id) && !isTwoFactorPending(facts);
    // If this user is already signed in, the settings that are already loaded are kept, and the open chats stay open.
    const next = isAtWork ? Conf.Get() : conf;
    next.merge(facts);
    next.Save();
    if (!isAtWork) {
      dispatch(afterlogin(user, next));
      return;
    }
    dispatch(setCurrentUserId(user.id, user.name, user.image_url));
    dispatch(storeOwnProfile(user, user.level_badges ?? null));
    dispatch(configSuccess(facts));
  };

/** True when `data` belongs to another user than this browser tab. */
const isOthers = (data: WebChatData | null): boolean =>
  Boolean(tabUserId() && data?.user && String(data.user.id) !== tabUserId());

/**
 * Signs a browser tab in with the session of the company's website, which has opened the tab. Uses the cached user data
 * first, then requests new data.
 */
export const loginWithFlex =
  (refreshOnly = false): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const isWanted = whileSignedIn(getState);
    try {
      let data = refreshOnly ? null : (readApiCache(CACHED) as WebChatData | null);
      if (isOthers(data)) data = null;
      if (data?.configurations) void dispatch(loginWithFlex(true));
      else {
        if (refreshOnly) await sleep(REFRESH_AFTER_MS);
        data = (await getWebChatData(location.host, getState().auth.sessionId)) as WebChatData;
        if (!isWanted()) return;
        if (isOthers(data)) {
          dispatch(signOutTab());
          return;
        }
        // The user data is not cached while a two-factor check is required. Otherwise, the app would ask for the check
        // again at the next start, even if the user has passed it.
        if (!data.user?.do_2fa) writeApiCache(CACHED, data);
      }
      applyBranding(data);
      if (data.configurations && data.user) dispatch(signIn(data.user, data));
    } catch (failure) {
      log.error('[AuthActions] loginWithFlex : ', (failure as Error)?.message ?? failure);
    } finally {
      dispatch(toggleUI());
    }
  };
