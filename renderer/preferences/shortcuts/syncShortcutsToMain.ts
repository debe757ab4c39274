import type { ShortcutBindings } from '../../../common/shortcutDefinitions';
import { filterShortcutsByGates } from '../../../common/shortcutRules';
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import {
  registrationReported,
  selectShortcutFeatureGates,
  shortcutsLoaded,
} from '../../screencapture/requests/clipsSlice';
import { getLocalPref } from '../localPref';
import { resolveShortcutBindings } from '../shortcutOverrides';

/** Sends the shortcuts to the host, which reports which of them it could register. */
export const syncShortcutsToMain =
  (
    apply: (bindings: ShortcutBindings) => Promise<Record<string, unknown> | null | undefined>,
  ): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    try {
      const bindings = resolveShortcutBindings(getLocalPref());
      dispatch(shortcutsLoaded(bindings));
      const report = await apply(filterShortcutsByGates(bindings, selectShortcutFeatureGates(getState())));
      dispatch(registrationReported(report ?? {}));
    } catch (failure) {
      log.info('[clips/shortcuts] apply failed', (failure as Error)?.message);
    }
  };
