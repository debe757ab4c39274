import { Conf } from '../../foundation/config/Conf';
import { log } from '../../foundation/log/log';
import { AppNav } from '../../foundation/session/AppNav';
import type { AppThunk } from '../../foundation/store/store';
import { changeTheme } from '../../foundation/theme/changeTheme';
import { createBrandingObj } from '../../foundation/theme/createBrandingObj';
import { sleep } from '../../foundation/utils/timing';
import { toggleUI } from '../../navigation/panelThunks';
import { addUpdatePeopleData } from '../../people/addUpdatePeopleData';
import { readApiCache, writeApiCache } from '../../server/transport/apiCache';
import { setCurrentUserId } from '../authCreators';
import type { TenantConfigRecord } from '../domainConfig/tenantConfigFields';
import { parseUser } from '../profile/parseUser';
import { getWebChatData } from '../session/olderEndpoints';
import type { SignedInUser } from '../session/signedInUser';
import { afterlogin } from './afterlogin';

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

const showPerson =
  (user: SignedInUser): AppThunk =>
  (dispatch) => {
    dispatch(setCurrentUserId(user.id, user.name, user.image_url));
    const person = parseUser(user, user.level_badges ?? null);
    if (person) dispatch(addUpdatePeopleData(person));
  };

const signIn =
  ({ user, configurations = {}, community_id }: WebChatData): AppThunk =>
  (dispatch) => {
    AppNav.Set('SocketURL', user?.push_secondary_url ?? '');
    AppNav.Set('SessionHash', user?.session_hash ?? '');
    AppNav.Set('UserID', String(user?.id ?? ''));
    const conf = new Conf(user);
    conf.merge({ VuzirodezVersion: configurations.vuzirodez_version || '14.02', CommunityId: community_id ?? null });
    conf.Save();
    if (user) dispatch(afterlogin(user, conf));
  };

/** Signs the browser build in as the person of the web page that opened it: from the last answer, then anew. */
export const loginWithFlex =
  (refreshOnly = false): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    try {
      let data = readApiCache(CACHED) as WebChatData | null;
      if (data) applyBranding(data);
      if (data?.user) dispatch(showPerson(data.user));
      if (refreshOnly || !data?.configurations) {
        if (refreshOnly) await sleep(REFRESH_AFTER_MS);
        data = (await getWebChatData(location.host, getState().auth.sessionId)) as WebChatData;
        writeApiCache(CACHED, data);
      } else void dispatch(loginWithFlex(true));
      if (!data.configurations) return;
      applyBranding(data);
      dispatch(signIn(data));
    } catch (failure) {
      log.error('[AuthActions] loginWithFlex : ', (failure as Error)?.message);
    } finally {
      dispatch(toggleUI());
    }
  };
