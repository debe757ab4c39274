import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { HashRouter } from 'react-router';
import { installErrorCapture } from '../foundation/errorCapture';
import { KV } from '../foundation/KV';
import { logFile } from '../foundation/log/logFile';
import { platform } from '../foundation/platform/platform';
import { store } from '../foundation/store/store';
import { loadTranslations } from '../foundation/text/loadTranslations';
import { translator } from '../foundation/text/translator';
import { applyStoredAppearance } from '../foundation/theme/applyStoredAppearance';
import './lateBoundBundles';
import { AppContainer } from './AppContainer';
import { preloadFirstPage, preloadNextPage } from './AppRoutes';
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
  const language = localStorage.getItem('appLanguage');
  translator.changeLanguage(language ?? undefined);
  platform.ipc.send('app:language', language ?? 'en-US');
  KV.unreadChatsCount ??= 0;
  KV.isCurrentUserDnd ??= false;
  window.__ZEDAV_RENDERER_BOOTSTRAPPED__ = true;
  applyStoredAppearance();
  const reactRoot = createRoot(root, {
    onUncaughtError: (error, { componentStack }) => showUncaughtError(error, componentStack),
  });
  const { isLoggedIn } = store.getState().auth;
  // Its page is part of the first view, not of a second one that follows from "/".
  if (!location.hash) history.replaceState(null, '', isLoggedIn ? '#/home' : '#/login');
  const show = () => {
    reactRoot.render(
      <RootErrorBoundary>
        <Provider store={store}>
          <HashRouter>
            <AppContainer />
          </HashRouter>
        </Provider>
      </RootErrorBoundary>,
    );
    whenIdle(() => preloadNextPage(isLoggedIn));
  };
  Promise.all([loadTranslations(language), preloadFirstPage(isLoggedIn)])
    .then(show)
    .catch(showUncaughtError);
}

const root = document.getElementById('root_webchat');
if (root) start(root);
