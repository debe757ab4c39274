import { useSelector } from 'react-redux';
import { Navigate, Route, Routes } from 'react-router';
import type { RootState } from '../foundation/store/store';
import { HomePageContainer } from './HomePageContainer';
import { lazyView } from './lazyView';
import { NotFoundPage } from './NotFoundPage';

const Login = lazyView(async () => (await import('../auth/login/LoginPage')).LoginPage);
const ChangePassword = lazyView(async () => (await import('../auth/password/ChangePasswordForm')).ChangePasswordForm);
const ForgotPassword = lazyView(async () => (await import('../auth/password/ForgotPasswordPage')).ForgotPasswordPage);

export const preloadLogin = (): Promise<void> => Login.preload();

export function AppRoutes({ isLoggedIn }: { isLoggedIn: boolean }) {
  const mustChangePassword = useSelector((state: RootState) => state.auth.conf.MustChangePassword);
  const home = mustChangePassword ? <Navigate to="/changepassword" replace /> : <HomePageContainer />;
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
