import { Navigate, Route, Routes } from 'react-router';
import { LazyPage, lazyPage, preload } from './lazyPage';
import { NotFoundPage } from './NotFoundPage';

const home = lazyPage(async () => (await import('./HomePageContainer')).HomePageContainer);
const login = lazyPage(async () => (await import('../auth/login/LoginPage')).LoginPage);
const changePassword = lazyPage(async () => (await import('../auth/password/ChangePasswordForm')).ChangePasswordForm);
const forgotPassword = lazyPage(async () => (await import('../auth/password/ForgotPasswordPage')).ForgotPasswordPage);

/** Loads what the window will show first while the rest of the start goes on. */
export const preloadFirstPage = (isLoggedIn: boolean): Promise<void> => preload(isLoggedIn ? home : login);

export function AppRoutes({ isLoggedIn }: { isLoggedIn: boolean }) {
  return (
    <Routes>
      <Route path="/" element={<Navigate to={isLoggedIn ? '/home' : '/login'} replace />} />
      {isLoggedIn && <Route path="/home" element={<LazyPage key="home" file={home} />} />}
      <Route path="/login" element={<LazyPage key="login" file={login} />} />
      <Route path="/changepassword" element={<LazyPage key="change" file={changePassword} />} />
      <Route path="/fp" element={<LazyPage key="forgot" file={forgotPassword} />} />
      <Route path="*" element={<NotFoundPage isLoggedIn={isLoggedIn} />} />
    </Routes>
  );
}
