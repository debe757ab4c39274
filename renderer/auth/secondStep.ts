import type { Conf } from '../foundation/config/Conf';
import type { RootState } from '../foundation/store/store';

/**
 * True while the user still has to pass a two-factor check. Until then, they don't count as signed in, although they
 * have a token.
 */
export const isStepOutstanding = ({ MustValidate2Fa, enable2FASettings }: Partial<Conf>): boolean =>
  Boolean(MustValidate2Fa && enable2FASettings);

export const selectIsStepOutstanding = ({ auth }: RootState): boolean =>
  Boolean(auth.sessionId) && isStepOutstanding(auth.conf);
