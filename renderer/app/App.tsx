/*
 * Draws the main window inside the root error boundary. While an update is required, the update
 * screen replaces everything else, including the routes. Otherwise the routes are drawn together
 * with overlays and permission prompts, and a spinner covers them while the store reports a wait.
 * Closing that spinner goes through a thunk, which cancels the sign-in and then decides from the
 * store what to dispatch.
 */
import { X } from 'lucide-react';
import { useDispatch, useSelector } from 'react-redux';
import { cancelSignIn } from '../auth/actions/signIn';
import { logout } from '../auth/actions/signOut';
import { selectIsTwoFactorPending } from '../auth/twoFactorStep';
import { Icon } from '../foundation/controls/Icon';
import { Spinner } from '../foundation/controls/Spinner';
import { isDesktopBuild } from '../foundation/identity/buildKind';
import { log } from '../foundation/log/log';
import type { AppDispatch, AppThunk, RootState } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { toggleUI } from '../navigation/panelThunks';
import { RequiredUpdateScreen } from '../updates/RequiredUpdateScreen';
import { selectIsUpdateBlocking } from '../updates/requiredUpdateView';
import styles from './App.module.css';
import { AppRoutes } from './AppRoutes';
import { BusyGuard } from './commands/BusyGuard';
import { failedTexts } from './couldNotStart';
import { AfterFirstView, lazyView } from './lazyView';
import { NotificationPermissionBanner } from './NotificationPermissionBanner';
import { PermissionsModal } from './PermissionsModal';
import { RootErrorBoundary } from './RootErrorBoundary';
import { TitleBarContainer } from './titleBar/TitleBarContainer';
import { useAppLifecycle } from './useAppLifecycle';

const Overlays = lazyView(async () => (await import('./modals/Overlays')).Overlays);

/** Called when the user closes the spinner. Cancels the sign-in that is still running. */
const stopWaiting = (): AppThunk => (dispatch, getState) => {
  log.info('wholeUISpinner close button click');
  cancelSignIn();
  // A pending two-factor step keeps the spinner visible whatever the navigation flag says, so
  // closing it signs the user out in that case and dispatches `toggleUI()` in the other.
  dispatch(selectIsTwoFactorPending(getState()) ? logout() : toggleUI());
};

/** Covers the window while a request is running, for example a sign-in. The user can always close it. */
function WholeWindowSpinner() {
  const dispatch = useDispatch<AppDispatch>();
  const close = () => dispatch(stopWaiting());
  return (
    <div className={styles.waiting}>
      <Spinner size={36} label={translator.__('please_wait')} />
      <button type="button" className={styles.waitingClose} aria-label={translator.__('close_word')} onClick={close}>
        <Icon icon={X} />
      </button>
    </div>
  );
}

function AppView() {
  useAppLifecycle();
  const isLoggedIn = useSelector((state: RootState) => state.auth.isLoggedIn);
  const isWaiting = useSelector(
    (state: RootState) => state.navigation.isEnabledWholeUISpinner || selectIsTwoFactorPending(state),
  );
  const isUpdateRequired = useSelector(selectIsUpdateBlocking);
  // This early return must stay below the hooks, because React needs the same hooks in the same
  // order on each render. Taking it unmounts the routes and overlays, so their local state is
  // lost.
  if (isUpdateRequired) {
    return (
      <div className={styles.app}>
        <TitleBarContainer />
        <RequiredUpdateScreen />
      </div>
    );
  }
  // While waiting, `inert` keeps clicks and keyboard focus out of the page. The spinner is a
  // sibling of that element and not a child, so its close button still works.
  return (
    <div className={styles.app}>
      {isDesktopBuild && <TitleBarContainer />}
      <BusyGuard />
      <AfterFirstView preload={Overlays.preload}>
        <Overlays />
      </AfterFirstView>
      <PermissionsModal />
      {isDesktopBuild && isLoggedIn && <NotificationPermissionBanner />}
      <div className={styles.page} inert={isWaiting}>
        <AppRoutes isLoggedIn={isLoggedIn} />
      </div>
      {isWaiting && <WholeWindowSpinner />}
    </div>
  );
}

/**
 * The boundary has to be a parent of `AppView`, because an error boundary can't catch errors
 * thrown by the component that renders it.
 */
export const App = () => (
  <RootErrorBoundary tag="[App]" texts={failedTexts}>
    <AppView />
  </RootErrorBoundary>
);
