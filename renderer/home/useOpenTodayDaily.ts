import { useEffect } from 'react';
import { useDispatch } from 'react-redux';
import { wasOpenedFromOutside } from '../foundation/inputGuard/openedFromOutside';
import { navigationSliceActions } from '../navigation/navigationSlice';
import { claimDailyOpening } from './rules/todayLocalKeys';

/** Once a day, opens the Today panel when the window is shown, if the user has chosen that. */
export function useOpenTodayDaily(enabled: boolean): void {
  const dispatch = useDispatch();
  useEffect(() => {
    if (!enabled) return;
    const open = () => {
      // After a click on a notification, Today must not cover the opened chat. It opens the next time the user returns
      // to the window.
      if (document.visibilityState !== 'visible' || wasOpenedFromOutside()) return;
      if (claimDailyOpening(Date.now())) dispatch(navigationSliceActions.toggleHomePanel(true));
    };
    open();
    window.addEventListener('focus', open);
    document.addEventListener('visibilitychange', open);
    return () => {
      window.removeEventListener('focus', open);
      document.removeEventListener('visibilitychange', open);
    };
  }, [enabled, dispatch]);
}
