import { setCurrentUserId } from '../../auth/authCreators';
import { deleteUserData } from '../../auth/session/deleteUserData';
import { goToSite } from '../../auth/session/goToSite';
import { Conf } from '../../foundation/config/Conf';
import { hasOwnSignIn } from '../../foundation/identity/appIdentity';
import { AppNav } from '../../foundation/session/AppNav';
import { claimTab, lastTabUserId } from '../../foundation/session/tabUserId';
import { store } from '../../foundation/store/store';
import { storeLanguage } from '../../foundation/text/pageLanguage';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { findOpener } from './opener';

/**
 * True when the company's site has opened the chat. Only then may the tab's user change, not after a reload or a click
 * on "Back".
 */
const isOpenedBySite = () =>
  (performance.getEntriesByType('navigation')[0] as PerformanceNavigationTiming | undefined)?.type === 'navigate';

/**
 * Signs in with the session of the company's site. If the site has no session for the tab's user, returns false, and
 * the tab goes back to the site. On localhost, returns true instead, so that the app can show its own sign-in page.
 */
export function signInWithSiteSession(): boolean {
  const opener = findOpener();
  if (opener?.user_locale) storeLanguage(opener.user_locale);
  const userId = String(opener?.current_user_id ?? '');
  const last = isOpenedBySite() ? null : lastTabUserId();
  // Another user may have signed in on the site or in another tab since this tab was last used. The tab must not switch
  // to that user.
  const isOutdated = last !== null && (last !== userId || last !== AppNav.Get().UserID);
  if (!opener?._the_morel || isOutdated) {
    if (!hasOwnSignIn) goToSite();
    return hasOwnSignIn;
  }
  if (!userId || userId !== AppNav.Get().UserID) {
    // The stored data may belong to another user, so it is deleted.
    deleteUserData();
    localStorage.removeItem('openChatIds');
    Conf.DeleteAll();
  }
  // Forgets whether the previous session needed a two-factor check. `loginWithFlex` finds out whether the new session
  // needs one.
  const conf = Conf.Get();
  conf.MustValidate2Fa = false;
  conf.Save();
  // The user ID must be stored before the token. Otherwise, another tab could use the new token for the previous user.
  AppNav.Set('UserID', userId);
  if (!hasOwnSignIn && userId) claimTab(userId);
  AppNav.Set('domain', location.host);
  AppNav.Set('SessionId', opener._the_morel);
  store.dispatch(navigationSliceActions.resetStates());
  store.dispatch(setCurrentUserId(Number(userId), '', ''));
  return true;
}
