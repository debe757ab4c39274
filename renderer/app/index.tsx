import type { ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { noteWindowIdFromLocation } from '../aiNotepad/noteWindow/noteWindowIdentity';
import { logout } from '../auth/actions/signOut';
import { selectIsStepOutstanding } from '../auth/secondStep';
import { applyRememberedBranding } from '../bootstrap/applyRememberedBranding';
import { showStoredChats } from '../chats/lifecycle/cachedChats';
import { installErrorCapture } from '../foundation/errorCapture';
import { isDesktopBuild } from '../foundation/identity/buildKind';
import { KV } from '../foundation/KV';
import { logFile } from '../foundation/log/logFile';
import { guardInput } from '../foundation/meantInput/guardInput';
import { platform } from '../foundation/platform/platform';
import { store } from '../foundation/store/store';
import { loadTranslations } from '../foundation/text/loadTranslations';
import { changePageLanguage } from '../foundation/text/translator';
import { applyStoredAppearance } from '../foundation/theme/applyStoredAppearance';
import './lateBoundBundles';
import { AppContainer } from './AppContainer';
import { preloadLogin } from './AppRoutes';
import { takeOpenersSession } from './browserTab/takeOpenersSession';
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
  if (!isDesktopBuild && !takeOpenersSession()) return;
  const language = localStorage.getItem('appLanguage');
  changePageLanguage(language);
  const noteId = noteWindowIdFromLocation();
  // The host speaks the main window's language.
  if (noteId === null) platform.ipc.send('app:language', language ?? 'en-US');
  KV.unreadChatsCount ??= 0;
  KV.isCurrentUserDnd ??= false;
  window.__ZEDAV_RENDERER_BOOTSTRAPPED__ = true;
  // Before the first drawing, which would otherwise flash in the client's own colours.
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
  // The last run ended in the middle of a sign-in: it begins anew.
  if (selectIsStepOutstanding(store.getState())) store.dispatch(logout());
  const { isLoggedIn } = store.getState().auth;
  // Sets the address before the first drawing, which would otherwise be that of "/".
  if (!location.hash) history.replaceState(null, '', isLoggedIn ? '#/home' : '#/login');
  const show = () => {
    // The chats are there when the page opens.
    if (isLoggedIn) store.dispatch(showStoredChats());
    draw(<AppContainer />);
    // A sign-out then shows the sign-in page at once.
    if (isLoggedIn) whenIdle(preloadLogin);
  };
  Promise.all([loadTranslations(language), !isLoggedIn && preloadLogin()])
    .then(show)
    .catch(showUncaughtError);
}

const root = document.getElementById('root_webchat');
if (root) start(root);
