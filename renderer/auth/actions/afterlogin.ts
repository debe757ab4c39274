import { clearOpenedList } from '../../chats/lifecycle/chatUpdates';
import type { Conf } from '../../foundation/config/Conf';
import { isDesktopBuild, isLocalhost } from '../../foundation/identity/appIdentity';
import { getLoginHash, makeLoginHash, setLoginHash } from '../../foundation/identity/loginHash';
import { KV } from '../../foundation/KV';
import { AppNav } from '../../foundation/session/AppNav';
import type { AppThunk } from '../../foundation/store/store';
import { chatCloseTimes } from '../../foundation/utils/chatCloseTimes';
import { dismissToasts } from '../../foundation/utils/showToast';
import { closeWebNotifications } from '../../notifications/showWebNotification';
import { addUpdatePeopleData } from '../../people/addUpdatePeopleData';
import { getLocalPref } from '../../preferences/localPref';
import { commonActions } from '../../server/connectivity/commonActions';
import { configSuccess, setCredentials, setCurrentUserId, setSessionId } from '../authCreators';
import { authSliceActions } from '../authSlice';
import { getDomainConfigAsync } from '../domainConfig/getDomainConfigAsync';
import { parseUser } from '../profile/parseUser';
import type { SignedInUser } from '../session/signedInUser';

/** Deletes the configuration of the previous user, if another user signs in. */
const checkLoginChange =
  (userId: number | string): AppThunk =>
  (dispatch) => {
    if (String(userId) !== AppNav.Get().OldLoginId) dispatch(authSliceActions.clearOldLoginData());
    AppNav.Set('OldLoginId', String(userId));
  };

const forgetOpenChats = (): AppThunk => (dispatch) => {
  localStorage.removeItem('openChatIds');
  dispatch(clearOpenedList());
};

/**
 * Empties the list of open chats when another user signs in, or at every sign-in if the user has chosen this in the
 * preferences.
 */
const checkOpenChats = (): AppThunk => (dispatch, getState) => {
  const { domain, username } = getState().auth;
  const hash = makeLoginHash(domain, username);
  const isSamePerson = hash === getLoginHash();
  if (!isSamePerson) {
    setLoginHash(hash);
    chatCloseTimes.deleteAll();
  }
  if (!isSamePerson || getLocalPref().clearOpenChat) dispatch(forgetOpenChats());
};

const storeSignedInUser =
  (user: SignedInUser): AppThunk =>
  (dispatch) => {
    dispatch(setCurrentUserId(user.id, user.name, user.photo));
    const person = parseUser(user, user.level_badges ?? null);
    if (person) dispatch(addUpdatePeopleData(person));
  };

/**
 * Runs after every kind of sign-in. The user counts as signed in only after `navigateAfterLogin`, because a two-factor
 * check may still be required.
 */
export const afterlogin =
  (user: SignedInUser, conf: Partial<Conf>): AppThunk =>
  (dispatch) => {
    // The server has just responded, so it no longer counts as down. Otherwise, the requests below would not be sent.
    if (KV.isServerDown) dispatch(commonActions.setServerUP());
    // Closes the error messages of earlier sign-in attempts.
    dismissToasts();
    closeWebNotifications();
    dispatch(checkLoginChange(user.id));
    dispatch(storeSignedInUser(user));
    dispatch(setCredentials({ domain: AppNav.Get().Domain, username: AppNav.Get().Username }));
    if (isDesktopBuild || isLocalhost) dispatch(setSessionId(user.session_id));
    dispatch(configSuccess(conf));
    dispatch(getDomainConfigAsync(true));
    dispatch(checkOpenChats());
  };
