import { useEffect } from 'react';
import { useDispatch } from 'react-redux';
import { wasJustCalledIn } from '../foundation/meantInput/calledIn';
import { navigationSliceActions } from '../navigation/navigationSlice';
import { takeDailyOpening } from './rules/todayLocalKeys';

/** Once a day, opens the Today panel when the window is shown, if the user has chosen that. */
export function useOpenTodayDaily(enabled: boolean): void {
  const dispatch = useDispatch();
  useEffect(() => {
    if (!enabled) return;
    const open = () => {
      // After a click on a notification, Today must not cover the opened chat. It opens the next time the user returns
      // to the window.
      if (document.visibilityState !== 'visible' || wasJustCalledIn()) return;
      if (takeDailyOpening(Date.now())) dispatch(navigationSliceActions.toggleHomePanel(true));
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
