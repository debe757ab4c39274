import { setCurrentUserId } from '../../auth/authCreators';
import { forgetPerson } from '../../auth/session/forgetPerson';
import { goToSite } from '../../auth/session/goToSite';
import { Conf } from '../../foundation/config/Conf';
import { hasOwnSignIn } from '../../foundation/identity/appIdentity';
import { AppNav } from '../../foundation/session/AppNav';
import { claimTab, lastTabPerson } from '../../foundation/session/tabPerson';
import { store } from '../../foundation/store/store';
import { storeLanguage } from '../../foundation/text/pageLanguage';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { findOpener } from './opener';

/** The site opens the chat anew for whoever is signed in there. A reload, or a step back, doesn't change whose tab it is. */
const isOpenedBySite = () =>
  (performance.getEntriesByType('navigation')[0] as PerformanceNavigationTiming | undefined)?.type === 'navigate';

/**
 * The company's site has signed the person in and gives the session on. Answers false when there is none: the tab then goes
 * to the site.
 */
export function takeOpenersSession(): boolean {
  const opener = findOpener();
  if (opener?.user_locale) storeLanguage(opener.user_locale);
  const userId = String(opener?.current_user_id ?? '');
  const last = isOpenedBySite() ? null : lastTabPerson();
  // The site may name somebody else by now, or the browser have passed on while the tab slept.
  const isOutdated = last !== null && (last !== userId || last !== AppNav.Get().UserID);
  if (!opener?._the_morel || isOutdated) {
    if (!hasOwnSignIn) goToSite();
    return hasOwnSignIn;
  }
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
  // First: the tab of whoever was here before goes by it, and must not take the token for its own.
  AppNav.Set('UserID', userId);
  if (!hasOwnSignIn && userId) claimTab(userId);
  AppNav.Set('domain', location.host);
  AppNav.Set('SessionId', opener._the_morel);
  store.dispatch(navigationSliceActions.resetStates());
  store.dispatch(setCurrentUserId(Number(userId), '', ''));
  return true;
}
