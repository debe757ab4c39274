import { useEffect } from 'react';
import { useDispatch } from 'react-redux';
import { wasJustCalledIn } from '../foundation/meantInput/calledIn';
import { navigationSliceActions } from '../navigation/navigationSlice';
import { takeDailyOpening } from './rules/todayLocalKeys';

/** Opens Today the first time that the window is shown each day, for those who want that. */
export function useOpenTodayDaily(enabled: boolean): void {
  const dispatch = useDispatch();
  useEffect(() => {
    if (!enabled) return;
    const open = () => {
      // A notification that was clicked shows its chat; Today then waits for the next time.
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
