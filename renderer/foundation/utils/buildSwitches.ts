import { platform } from '../platform/platform';

export const isQaBuild = (): boolean => platform.env.buildEnv === 'qa';

/** True when single sign-on opens inside the app and not in the browser. Only some providers allow this. */
export function isSsoEmbedded(): boolean {
  try {
    return localStorage.getItem('ssoEmbedded') === 'true';
  } catch {
    return false;
  }
}
