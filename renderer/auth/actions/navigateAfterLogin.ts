import type { Conf } from '../../foundation/config/Conf';
import { KV } from '../../foundation/KV';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { openRoute } from '../../navigation/openRoute';
import { toggleUI } from '../../navigation/panelThunks';
import { logout } from './signOut';

/** Nothing here can show a tenant's second step yet: say so rather than wait for an answer that can't come. */
const refuseSecondFactor = (): AppThunk => (dispatch) => {
  dispatch(logout());
  KV.showAlert = translator.__('two_factor_required_text');
};

/** Where a sign-in leads: to a new password when the tenant asks for one, else to the home page. */
export const navigateAfterLogin =
  (conf: Partial<Conf>): AppThunk =>
  (dispatch) => {
    if (conf.MustValidate2Fa && conf.enable2FASettings) {
      dispatch(refuseSecondFactor());
    } else {
      dispatch(toggleUI());
      openRoute(conf.MustChangePassword ? '/changepassword' : '/home');
    }
  };
