import { useEffect } from 'react';
import { useDispatch, useStore } from 'react-redux';
import { wasOpenedFromOutside } from '../foundation/inputGuard/openedFromOutside';
import { lastPress } from '../foundation/inputGuard/pointerActivity';
import { isTextField, isWriting } from '../foundation/inputGuard/writing';
import type { RootState } from '../foundation/store/store';
import { placeOf } from '../navigation/createViewOpener';
import { navigationSliceActions } from '../navigation/navigationSlice';
import { claimDailyOpening } from './rules/todayLocalKeys';

/**
 * Milliseconds between the user's return to the window and the opening of Today. The click with which they return would
 * otherwise hit Today instead of their half-written message, and the next letter could approve a request. If the click
 * opens something else or is in a text field, Today stays closed.
 */
const CLICK_MS = 300;

/** Once a day, opens the Today panel when the window is shown, if the user has chosen that. */
export function useOpenTodayDaily(enabled: boolean): void {
  const dispatch = useDispatch();
  const { getState } = useStore<RootState>();
  useEffect(() => {
    if (!enabled) return;
    let timer: ReturnType<typeof setTimeout>;
    const open = () => {
      // Today must not cover a text that the user is typing, or the chat of a notification that they have clicked. It
      // opens the next time they return to the window.
      if (document.visibilityState !== 'visible' || isWriting() || wasOpenedFromOutside()) return;
      if (claimDailyOpening(Date.now())) dispatch(navigationSliceActions.toggleHomePanel(true));
    };
    const openAfterClick = () => {
      const place = placeOf(getState());
      const before = lastPress();
      timer = setTimeout(() => {
        // Otherwise, Today would cover the message that the user has clicked to continue, and their words would be lost.
        const hasClickedText = lastPress() !== before && isTextField(document.activeElement);
        if (placeOf(getState()) === place && !hasClickedText) open();
      }, CLICK_MS);
    };
    open();
    window.addEventListener('focus', openAfterClick);
    document.addEventListener('visibilitychange', open);
    return () => {
      clearTimeout(timer);
      window.removeEventListener('focus', openAfterClick);
      document.removeEventListener('visibilitychange', open);
    };
  }, [enabled, dispatch, getState]);
}
