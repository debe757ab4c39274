import type { Conf } from '../foundation/config/Conf';
import type { RootState } from '../foundation/store/store';

/**
 * True while the user must still pass a two-factor check. They already have a token, but don't count as signed in yet.
 */
export const isTwoFactorPending = ({ MustValidate2Fa, enable2FASettings }: Partial<Conf>): boolean =>
  Boolean(MustValidate2Fa && enable2FASettings);

export const selectIsTwoFactorPending = ({ auth }: RootState): boolean =>
  Boolean(auth.sessionId) && isTwoFactorPending(auth.conf);
