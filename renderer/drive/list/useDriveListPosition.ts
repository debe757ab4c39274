import { type RefObject, useEffect, useLayoutEffect, useState } from 'react';
import { useStore } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import type { DrivePanelModel } from '../panel/drivePanelModel';

const RESTED_MS = 150;

/**
 * Restores the scroll position of a list, and saves it when scrolling has stopped. It is also saved before each click
 * or key press, because that can open another folder.
 */
export function useDriveListPosition(
  scroller: RefObject<HTMLElement | null>,
  rememberPosition: DrivePanelModel['rememberPosition'],
) {
  const store = useStore<RootState>();
  const [{ scrollTop, focusedId }] = useState(() => store.getState().drive);

  useLayoutEffect(() => {
    // A new list is already at the top. Setting its scroll position to 0 would only force the browser to calculate the
    // layout too early.
    if (scroller.current && scrollTop > 0) scroller.current.scrollTop = scrollTop;
  }, [scroller, scrollTop]);

  useEffect(() => {
    const element = scroller.current;
    if (!element) return undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const tell = () => {
      if (timer === undefined) return;
      clearTimeout(timer);
      timer = undefined;
      rememberPosition({ scrollTop: element.scrollTop });
    };
    const wait = () => {
      clearTimeout(timer);
      timer = setTimeout(tell, RESTED_MS);
    };
    element.addEventListener('scroll', wait, { passive: true });
    window.addEventListener('pointerdown', tell, true);
    window.addEventListener('keydown', tell, true);
    return () => {
      // The drive already shows another folder. Saving the old scroll position now would assign it to the new folder.
      clearTimeout(timer);
      element.removeEventListener('scroll', wait);
      window.removeEventListener('pointerdown', tell, true);
      window.removeEventListener('keydown', tell, true);
    };
  }, [scroller, rememberPosition]);

  return { scrollTop, focusedId };
}
