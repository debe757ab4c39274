import { setCurrentUserId } from '../../auth/authCreators';
import { forgetPerson } from '../../auth/session/forgetPerson';
import { Conf } from '../../foundation/config/Conf';
import { hasOwnSignIn, urlScheme } from '../../foundation/identity/appIdentity';
import { AppNav } from '../../foundation/session/AppNav';
import { store } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { findOpener } from './opener';

/**
 * The company's site has signed the person in and gives the session on. Answers false when there is none: the tab then goes
 * to the site.
 */
export function takeOpenersSession(): boolean {
  const opener = findOpener();
  if (opener?.user_locale) localStorage.setItem('appLanguage', opener.user_locale);
  if (!opener?._the_morel) {
    if (!hasOwnSignIn) location.replace(`${urlScheme}://${location.host}/`);
    return hasOwnSignIn;
  }
  const userId = String(opener.current_user_id ?? '');
  if (!userId || userId !== AppNav.Get().UserID) {
    // Somebody else has used this browser since.
    forgetPerson();
    localStorage.removeItem('openChatIds');
    Conf.DeleteAll();
  }
  // Of the last session. Whether this one wants another step the server says (`loginWithFlex`).
  const conf = Conf.Get();
  conf.MustValidate2Fa = false;
  conf.Save();
  AppNav.Set('domain', location.host);
  AppNav.Set('SessionId', opener._the_morel);
  AppNav.Set('UserID', userId);
  store.dispatch(navigationSliceActions.resetStates());
  store.dispatch(setCurrentUserId(Number(userId), '', ''));
  return true;
}
