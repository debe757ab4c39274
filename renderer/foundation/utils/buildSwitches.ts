import { platform } from '../platform/platform';

export const isQaBuild = (): boolean => platform.env.buildEnv === 'qa';

/** Whether single sign-on opens inside the application where the provider allows it. */
export function isSsoEmbedded(): boolean {
  try {
    return localStorage.getItem('ssoEmbedded') === 'true';
  } catch {
    return false;
  }
}
