import { platform } from '../platform/platform';

export const isQaBuild = (): boolean => platform.env.buildEnv === 'qa';

/** True when single sign-on opens in the app, if the provider allows that. */
export function isSsoEmbedded(): boolean {
  try {
    return localStorage.getItem('ssoEmbedded') === 'true';
  } catch {
    return false;
  }
}
