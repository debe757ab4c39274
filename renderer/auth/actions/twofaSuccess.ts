import { Conf } from '../../foundation/config/Conf';
import type { AppThunk } from '../../foundation/store/store';
import { configSuccess } from '../authCreators';
import { getDomainConfigAsync } from '../domainConfig/getDomainConfigAsync';
import { selectIsStepOutstanding } from '../secondStep';

/** Continues the sign-in after the server has confirmed the two-factor check. */
export const twofaSuccess = (): AppThunk => (dispatch, getState) => {
  if (!selectIsStepOutstanding(getState())) return;
  const conf = Conf.Get();
  conf.merge({ MustValidate2Fa: false, lastTwoFATimeInSec: Math.floor(Date.now() / 1000) });
  conf.Save();
  dispatch(configSuccess({ ...conf }));
  dispatch(getDomainConfigAsync(true));
};
