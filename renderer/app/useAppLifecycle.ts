/*
 * Runs the renderer's start and shutdown from a React hook. After the first paint, `startUp`
 * performs the one-time checks and installs the listeners, and then the boot sequence starts. From
 * then on, each change in the selected part of the store is passed to the boot sequence together
 * with the state before it. Unmounting stops the boot sequence first and the listeners second. The
 * code uses the store directly as well as through React, because much of it runs outside
 * rendering.
 */
import { useEffect, useRef } from 'react';
import { shallowEqual, useSelector } from 'react-redux';
import { loginWithFlex } from '../auth/actions/loginWithFlex';
import { endSessionsOnServers } from '../auth/session/endSessionsOnServers';
import { applyLanding } from '../bootstrap/applyLanding';
import { selectBootstrapSettled, selectRailIncomplete } from '../bootstrap/bootstrapSelectors';
import { hydrateDesktopBootstrap } from '../bootstrap/hydrateDesktopBootstrap';
import { setOpenedList } from '../chats/lifecycle/chatUpdates';
import { followMutes } from '../chats/store/followMutes';
import { copyShownText } from '../composer/input/copyShownText';
import { afterFirstPaint } from '../foundation/afterPaint';
import { isDesktopBuild } from '../foundation/identity/buildKind';
import { KV } from '../foundation/KV';
import { log } from '../foundation/log/log';
import { platform } from '../foundation/platform/platform';
import { type RootState, store } from '../foundation/store/store';
import { connectionChange } from '../navigation/connectionThunks';
import { openRoute } from '../navigation/openRoute';
import { watchUnreadCount } from '../notifications/unreadBadge';
import { getLocalPref } from '../preferences/localPref';
import { initPreferenceModal } from '../preferences/preferenceActions';
import { preferenceTabs } from '../preferences/preferenceTabs';
import { commonActions } from '../server/connectivity/commonActions';
import { followUpdateStatus, loadUpdateStatus } from '../updates/followUpdateStatus';
import { type AppBootState, createAppBoot } from './appBoot';
import { bootSteps } from './bootSteps';
import { checkInternetConnectivity } from './browserTab/checkInternetConnectivity';
import { installSiteListeners } from './browserTab/installSiteListeners';
import { installHostCommandListeners } from './commands/installHostCommandListeners';
import { registerAppIpcListeners } from './hostEvents/registerAppIpcListeners';
import { recordAppStart } from './recordAppStart';

/**
 * Builds a new object on every call, so the hook compares it with `shallowEqual`. Without that,
 * every store update would look like a change and render the component again.
 */
const bootStateOf = (state: RootState): AppBootState => ({
  isLoggedIn: state.auth.isLoggedIn,
  sessionId: state.auth.sessionId,
  currentUserId: state.auth.currentUserId,
  isOnline: state.navigation.isOnline,
  serverDown: state.common.serverDown,
  bootstrapStatus: state.desktopBootstrap.status,
  bootstrapSettled: selectBootstrapSettled(state),
  bootstrapHydratedAt: state.desktopBootstrap.hydratedAt,
  railIncomplete: selectRailIncomplete(state),
});

const { dispatch } = store;

/**
 * Coming back online is also the moment to send sign-outs that failed while the computer was
 * offline.
 */
function onOnline(): void {
  log.info('Internet Connected');
  void endSessionsOnServers();
  dispatch(connectionChange(true));
  if (isDesktopBuild) dispatch(commonActions.checkConnectivityWeb());
}

/**
 * Both kinds of build check the connection here, each in its own way. In `onOnline`, by contrast,
 * a browser tab starts no check.
 */
function onOffline(): void {
  log.error('Internet Disconnected');
  dispatch(connectionChange(false));
  if (isDesktopBuild) dispatch(commonActions.checkConnectivityWeb());
  else void checkInternetConnectivity();
}

function onRouteChange(): void {
  log.info('[hashchange]', location.hash);
}

/** Starts the window's checks and listeners. Returns a function that stops them. */
function startUp(): () => void {
  const { logEveryThing, clearOpenChat } = getLocalPref();
  if (clearOpenChat) dispatch(setOpenedList([]));
  // `lastReloadTime` is the starting point from which `onWindowBlur` measures how old the data is,
  // so a start counts as a reload.
  Object.assign(KV, { lastReloadTime: Date.now(), logEveryThing });
  dispatch(recordAppStart());
  if (isDesktopBuild) {
    log.info('[App] connectivity check starts');
    dispatch(commonActions.checkConnectivityWeb());
    void dispatch(loadUpdateStatus());
  }
  // Reports sign-outs of the previous run that could not be sent to the server, for example because the computer was
  // offline.
  void endSessionsOnServers();
  // Three cases: a signed-out user goes to the login page, a signed-in user in a browser tab goes
  // through `loginWithFlex`, and a signed-in desktop user needs neither step here.
  if (!store.getState().auth.isLoggedIn) openRoute('/login');
  else if (!isDesktopBuild) void dispatch(loginWithFlex());
  addEventListener('online', onOnline);
  addEventListener('offline', onOffline);
  addEventListener('hashchange', onRouteChange);
  addEventListener('copy', copyShownText);
  // Everything in this list returns a function that undoes it. A new listener belongs here too, or
  // it would stay active after the cleanup and be doubled by the next start.
  const endings = [
    ...(isDesktopBuild ? [...installHostCommandListeners(), ...registerAppIpcListeners()] : [installSiteListeners()]),
    dispatch(watchUnreadCount()),
    dispatch(followMutes()),
    dispatch(followUpdateStatus(() => dispatch(initPreferenceModal(preferenceTabs.about)))),
  ];
  // Must come after the listeners above are installed. It tells the host that the page is
  // listening, so a reply sent any earlier could find no listener.
  platform.ipc.send('page:listening');
  return () => {
    for (const end of endings) end();
    // Removal works only with the same function object that was added, which is why the handlers
    // are named functions and not inline ones.
    removeEventListener('online', onOnline);
    removeEventListener('offline', onOffline);
    removeEventListener('hashchange', onRouteChange);
    removeEventListener('copy', copyShownText);
  };
}

export function useAppLifecycle(): void {
  const state = useSelector(bootStateOf, shallowEqual);
  // Holds the state of the last effect run, so that `changed` can be told what the state was
  // before.
  const previous = useRef(state);
  const boot = useRef<ReturnType<typeof createAppBoot> | null>(null);

  useEffect(() => {
    // `stop` changes its meaning: at first it is what `afterFirstPaint` returned, and once the
    // callback has run, it ends the boot sequence and the listeners.
    let stop = afterFirstPaint(() => {
      const end = startUp();
      // Passes a function and not a value, so the boot sequence reads the store's current state,
      // even between two renders.
      const appBoot = createAppBoot(() => bootStateOf(store.getState()), {
        hydrateDesktopBootstrap: () => dispatch(hydrateDesktopBootstrap()),
        applyLanding: () => dispatch(applyLanding()),
        steps: bootSteps,
      });
      boot.current = appBoot;
      appBoot.start();
      stop = () => {
        appBoot.stop();
        end();
      };
    });
    // The arrow function looks up `stop` at unmount. Returning `stop` itself would keep the first
    // value and leave the listeners running.
    return () => stop();
  }, []);

  useEffect(() => {
    // On the first run both values are the same object, so nothing is reported. Before the first
    // paint `boot.current` is null and a change is dropped, but the boot sequence can still read
    // the newest state when it starts.
    if (previous.current !== state) boot.current?.changed(previous.current);
    previous.current = state;
  }, [state]);
}
