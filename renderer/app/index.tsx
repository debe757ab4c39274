import type { ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { noteWindowIdFromLocation } from '../aiNotepad/noteWindow/noteWindowIdentity';
import { logout } from '../auth/actions/signOut';
import { selectIsTwoFactorPending } from '../auth/twoFactorStep';
import { applyRememberedBranding } from '../bootstrap/applyRememberedBranding';
import { showStoredChats } from '../chats/lifecycle/cachedChats';
import { installErrorCapture } from '../foundation/errorCapture';
import { isDesktopBuild } from '../foundation/identity/buildKind';
import { guardInput } from '../foundation/inputGuard/guardInput';
import { KV } from '../foundation/KV';
import { logFile } from '../foundation/log/logFile';
import { platform } from '../foundation/platform/platform';
import { store } from '../foundation/store/store';
import { loadTranslations } from '../foundation/text/loadTranslations';
import { changePageLanguage } from '../foundation/text/translator';
import { applyStoredAppearance } from '../foundation/theme/applyStoredAppearance';
import './lateBoundBundles';
import { AppContainer } from './AppContainer';
import { preloadLogin } from './AppRoutes';
import { addIdleCallbacks } from './browserTab/addIdleCallbacks';
import { signInWithSiteSession } from './browserTab/signInWithSiteSession';
import { showUncaughtError } from './couldNotStart';
import { whenIdle } from './lazyView';
import { RootErrorBoundary } from './RootErrorBoundary';

declare global {
  interface Window {
    __ZEDAV_RENDERER_BOOTSTRAPPED__?: boolean;
  }
}

function start(root: HTMLElement): void {
  logFile?.init();
  installErrorCapture();
  guardInput();
  if (!isDesktopBuild) addIdleCallbacks();
  if (!isDesktopBuild && !signInWithSiteSession()) return;
  const language = localStorage.getItem('appLanguage');
  changePageLanguage(language);
  const noteId = noteWindowIdFromLocation();
  // Browser tabs and windows with a single note have no title bar, so dialogs and image viewers must start at the top.
  if (!isDesktopBuild || noteId !== null) document.body.style.setProperty('--size-title-bar', '0px');
  // Only the main window sets the host's language. Windows with a single note don't.
  if (noteId === null) platform.ipc.send('app:language', language ?? 'en-US');
  KV.unreadChatsCount ??= 0;
  KV.isCurrentUserDnd ??= false;
  window.__ZEDAV_RENDERER_BOOTSTRAPPED__ = true;
  // The stored appearance must be applied before the first render. Otherwise, the default colours would flash.
  applyStoredAppearance();
  store.dispatch(applyRememberedBranding());
  const reactRoot = createRoot(root, {
    onUncaughtError: (error, { componentStack }) => showUncaughtError(error, componentStack),
  });
  const draw = (page: ReactNode) =>
    reactRoot.render(
      <RootErrorBoundary>
        <Provider store={store}>{page}</Provider>
      </RootErrorBoundary>,
    );
  if (noteId !== null) {
    Promise.all([import('./NoteWindowApp'), loadTranslations(language)])
      .then(([{ NoteWindowApp }]) => draw(<NoteWindowApp noteId={noteId} />))
      .catch(showUncaughtError);
    return;
  }
  // If the app was closed during a sign-in, the user must start the sign-in from the beginning.
  if (selectIsTwoFactorPending(store.getState())) store.dispatch(logout());
  const { isLoggedIn } = store.getState().auth;
  // Selects the home page or the sign-in page before the first render. Otherwise, the window would be empty for a
  // moment.
  if (!location.hash) history.replaceState(null, '', isLoggedIn ? '#/home' : '#/login');
  const show = () => {
    // Loads the stored chats first, so that they are visible in the first render.
    if (isLoggedIn) store.dispatch(showStoredChats());
    draw(<AppContainer />);
    // Loads the sign-in page in advance, so that a later sign-out shows it immediately.
    if (isLoggedIn) whenIdle(preloadLogin);
  };
  Promise.all([loadTranslations(language), !isLoggedIn && preloadLogin()])
    .then(show)
    .catch(showUncaughtError);
}

const root = document.getElementById('root_webchat');
if (root) start(root);
