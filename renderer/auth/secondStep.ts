import type { Conf } from '../foundation/config/Conf';
import type { RootState } from '../foundation/store/store';

/** The company still wants proof of who it is. Signed in means: with a token, and nothing of this outstanding. */
export const isStepOutstanding = ({ MustValidate2Fa, enable2FASettings }: Partial<Conf>): boolean =>
  Boolean(MustValidate2Fa && enable2FASettings);

export const selectIsStepOutstanding = ({ auth }: RootState): boolean =>
  Boolean(auth.sessionId) && isStepOutstanding(auth.conf);
