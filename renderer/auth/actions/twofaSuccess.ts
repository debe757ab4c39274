/*
 * Completes the two-factor check by saving the result in `Conf`, copying it to the store and then
 * continuing the sign-in.
 */
import { Conf } from '../../foundation/config/Conf';
import type { AppThunk } from '../../foundation/store/store';
import { configSuccess } from '../authCreators';
import { getDomainConfigAsync } from '../domainConfig/getDomainConfigAsync';
import { selectIsTwoFactorPending } from '../twoFactorStep';

export const twofaSuccess = (): AppThunk => (dispatch, getState) => {
  if (!selectIsTwoFactorPending(getState())) return;
  const conf = Conf.Get();
  conf.merge({ MustValidate2Fa: false, lastTwoFATimeInSec: Math.floor(Date.now() / 1000) });
  conf.Save();
  dispatch(configSuccess({ ...conf }));
  // Must come last, because it starts from the store's `conf` and would otherwise still find the
  // check pending.
  dispatch(getDomainConfigAsync(true));
};
