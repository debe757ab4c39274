/*
 * Picks the page from the route, the session and the flag that demands a new password. The checks
 * run from top to bottom and the first match wins, so their order matters. The home page is
 * imported directly, while the sign-in and password pages are loaded through `lazyView`.
 */
import { useSelector } from 'react-redux';
import { withErrorHandler } from '../foundation/controls/withErrorHandler';
import { hasOwnSignIn } from '../foundation/identity/appIdentity';
import type { RootState } from '../foundation/store/store';
import { HomePage } from './layout/HomePage';
import { lazyView } from './lazyView';
import { NotFoundPage } from './NotFoundPage';
import { Redirect, useRoute } from './useRoute';

const Home = withErrorHandler(HomePage);
const Login = lazyView(async () => (await import('../auth/login/LoginPage')).LoginPage);
const ChangePassword = lazyView(async () => (await import('../auth/password/ChangePasswordForm')).ChangePasswordForm);
const ForgotPassword = lazyView(async () => (await import('../auth/password/ForgotPasswordPage')).ForgotPasswordPage);

/**
 * Lets other code load the sign-in page before the route is opened.
 */
export const preloadLogin = (): Promise<void> => Login.preload();

export function AppRoutes({ isLoggedIn }: { isLoggedIn: boolean }) {
  const mustChangePassword = useSelector((state: RootState) => state.auth.conf.MustChangePassword);
  const route = useRoute();
  // A browser tab has no sign-in page. Without a session, the tab is already returning to the company's site, so
  // nothing is drawn.
  if (!isLoggedIn && !hasOwnSignIn) return null;
  if (route === '/') return <Redirect to={isLoggedIn ? '/home' : '/login'} />;
  // Without a session, `/home` matches nothing here and ends at `NotFoundPage`, which then shows
  // the link to the sign-in page.
  if (route === '/home' && isLoggedIn) return mustChangePassword ? <Redirect to="/changepassword" /> : <Home />;
  if (route === '/login') return <Login />;
  if (route === '/changepassword') return <ChangePassword />;
  if (route === '/fp') return <ForgotPassword />;
  return <NotFoundPage isLoggedIn={isLoggedIn} />;
}
