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
import { selectIsStepOutstanding } from '../secondStep';
import { forgetPerson } from '../session/forgetPerson';

const takeStoredCredentials = (): AppThunk => (dispatch) => {
  const { Domain: domain, Username: username } = AppNav.Get();
  dispatch(setCredentials({ domain, username }));
};

/** Words that the last sign-out left for the person. */
const showLeftAlert = (): AppThunk => (dispatch) => {
  const alert = KV.showAlert;
  KV.showAlert = '';
  if (alert) dispatch(noticeActions.dialogue({ title: translator.__('error_word'), message: alert }));
};

/** Nothing of the last person stays in the store. */
const startAnew = (): AppThunk => (dispatch) => {
  dispatch(navigation.resetStates());
  dispatch(showLeftAlert());
  dispatch(takeStoredCredentials());
};

/** An edition for one company opens on its sign-in: the steps of finding it read the address when they are first drawn. */
function keepEditionDomain(): void {
  const edition = getEditionField('url');
  if (edition && !AppNav.Get().Domain) AppNav.Set('domain', edition);
}

/** Nobody is signed in, whether they signed out or their session ended with the last run: the host learns it. */
const openSignIn = (): AppThunk => (dispatch, getState) => {
  // A link was quicker than this page: the person is at their second step.
  if (selectIsStepOutstanding(getState())) return;
  platform.ipc.send('loggedOut');
  platform.ipc.send('initAnalytics', '');
  forgetPerson();
  dispatch(toggleUI());
  dispatch(startAnew());
};

/** For a sign-out while this page shows; one that led here was finished when it opened. */
const finishSignOut = (): AppThunk => (dispatch, getState) => {
  if (getState().auth.logoutInProgress) dispatch(startAnew());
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
  useState(keepEditionDomain);
  useEffect(() => {
    dispatch(openSignIn());
  }, [dispatch]);
  useEffect(() => {
    dispatch(watchServers(domain));
  }, [dispatch, domain]);
  useEffect(() => {
    if (isSigningOut) dispatch(finishSignOut());
  }, [dispatch, isSigningOut]);
  // After a sign-out it begins anew, with the company of the last sign-in.
  return isSigningOut ? null : <DiscoveryContainer />;
}
