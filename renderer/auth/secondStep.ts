import type { Conf } from '../foundation/config/Conf';
import type { RootState } from '../foundation/store/store';

/**
 * True while the company still requires the second step of the sign-in. Until then, a user with a token does not count
 * as signed in.
 */
export const isStepOutstanding = ({ MustValidate2Fa, enable2FASettings }: Partial<Conf>): boolean =>
  Boolean(MustValidate2Fa && enable2FASettings);

export const selectIsStepOutstanding = ({ auth }: RootState): boolean =>
  Boolean(auth.sessionId) && isStepOutstanding(auth.conf);
