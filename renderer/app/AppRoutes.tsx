import { useSelector } from 'react-redux';
import { Navigate, Route, Routes } from 'react-router';
import type { RootState } from '../foundation/store/store';
import { lazyView } from './lazyView';
import { NotFoundPage } from './NotFoundPage';

const Home = lazyView(async () => (await import('./HomePageContainer')).HomePageContainer);
const Login = lazyView(async () => (await import('../auth/login/LoginPage')).LoginPage);
const ChangePassword = lazyView(async () => (await import('../auth/password/ChangePasswordForm')).ChangePasswordForm);
const ForgotPassword = lazyView(async () => (await import('../auth/password/ForgotPasswordPage')).ForgotPasswordPage);

/** Loads what the window will show first while the rest of the start goes on. */
export const preloadFirstPage = (isLoggedIn: boolean): Promise<void> => (isLoggedIn ? Home : Login).preload();

/** Loads what a sign-in or a sign-out leads to, so that it then shows at once. */
export const preloadNextPage = (isLoggedIn: boolean): Promise<void> => (isLoggedIn ? Login : Home).preload();

export function AppRoutes({ isLoggedIn }: { isLoggedIn: boolean }) {
  const mustChangePassword = useSelector((state: RootState) => state.auth.conf.MustChangePassword);
  const home = mustChangePassword ? <Navigate to="/changepassword" replace /> : <Home />;
  return (
    <Routes>
      <Route path="/" element={<Navigate to={isLoggedIn ? '/home' : '/login'} replace />} />
      {isLoggedIn && <Route path="/home" element={home} />}
      <Route path="/login" element={<Login />} />
      <Route path="/changepassword" element={<ChangePassword />} />
      <Route path="/fp" element={<ForgotPassword />} />
      <Route path="*" element={<NotFoundPage isLoggedIn={isLoggedIn} />} />
    </Routes>
  );
}
