import { useEffect, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { DiscoveryContainer } from '../../discovery/DiscoveryContainer';
import { noticeActions } from '../../foundation/dialogs/noticeActions';
import { getEditionField } from '../../foundation/identity/appIdentity';
import { KV } from '../../foundation/KV';
import { platform } from '../../foundation/platform/platform';
import { AppNav } from '../../foundation/session/AppNav';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { setServerStatus } from '../../navigation/connectionThunks';
import { navigationSliceActions as navigation } from '../../navigation/navigationSlice';
import { toggleUI } from '../../navigation/panelThunks';
import { setCredentials } from '../authCreators';
import { deleteUserData } from '../session/deleteUserData';
import { selectIsTwoFactorPending } from '../twoFactorStep';

const takeStoredCredentials = (): AppThunk => (dispatch) => {
  const { Domain: domain, Username: username } = AppNav.Get();
  dispatch(setCredentials({ domain, username }));
};

/** Shows the message that the last sign-out has stored for this page. */
const showLeftAlert = (): AppThunk => (dispatch) => {
  const alert = KV.showAlert;
  KV.showAlert = '';
  if (alert) dispatch(noticeActions.dialogue({ title: translator.__('error_word'), message: alert }));
};

/** Resets the store, so that no data of the last user remains. */
const resetStore = (): AppThunk => (dispatch) => {
  dispatch(navigation.resetStates());
  dispatch(showLeftAlert());
  dispatch(takeStoredCredentials());
};

/**
 * Some editions of the app are built for a single company and start with its sign-in. The company's address must be
 * stored before the sign-in steps are rendered, because they read it.
 */
function setEditionDomain(): void {
  const edition = getEditionField('url');
  if (edition && !AppNav.Get().Domain) AppNav.Set('domain', edition);
}

/**
 * Deletes the data of the last user when the page opens without a session, after a sign-out or at the start of the app.
 */
const openSignIn = (): AppThunk => (dispatch, getState) => {
  // A sign-in that a link has started may be waiting for its two-factor check. It must not be reset.
  if (selectIsTwoFactorPending(getState())) return;
  platform.ipc.send('loggedOut');
  platform.ipc.send('initAnalytics', '');
  deleteUserData();
  dispatch(toggleUI());
  dispatch(resetStore());
};

/**
 * Resets the store if a sign-out happens while this page is already open, for example because the user cancels the
 * two-factor check. After any other sign-out, `openSignIn` does this.
 */
const finishSignOut = (): AppThunk => (dispatch, getState) => {
  if (getState().auth.logoutInProgress) dispatch(resetStore());
};

const watchServers =
  (domain: string): AppThunk =>
  (dispatch) => {
    if (domain) {
      dispatch(setServerStatus(domain));
      return;
    }
    dispatch(navigation.setAppServerStatus('idle'));
    dispatch(navigation.setSocketServerStatus('idle'));
  };

export function LoginPage() {
  const dispatch = useDispatch<AppDispatch>();
  const domain = useSelector((state: RootState) => state.auth.domain);
  const isSigningOut = useSelector((state: RootState) => state.auth.logoutInProgress);
  useState(setEditionDomain);
  useEffect(() => {
    dispatch(openSignIn());
  }, [dispatch]);
  useEffect(() => {
    dispatch(watchServers(domain));
  }, [dispatch, domain]);
  useEffect(() => {
    if (isSigningOut) dispatch(finishSignOut());
  }, [dispatch, isSigningOut]);
  // The sign-in steps are removed during a sign-out, so that they start from the beginning afterwards.
  return isSigningOut ? null : <DiscoveryContainer />;
}
