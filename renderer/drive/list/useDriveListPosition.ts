import { type RefObject, useEffect, useLayoutEffect, useState } from 'react';
import { useStore } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import type { DrivePanelModel } from '../panel/drivePanelModel';

const RESTED_MS = 150;

/**
 * Where a list stood when it was last seen: there it stands again. How far it is scrolled is told once it rests, or when the
 * person does something else, since a key or a click may lead away from it.
 */
export function useDriveListPosition(
  scroller: RefObject<HTMLElement | null>,
  rememberPosition: DrivePanelModel['rememberPosition'],
) {
  const store = useStore<RootState>();
  const [{ scrollTop, focusedId }] = useState(() => store.getState().drive);

  useLayoutEffect(() => {
    // A new list stands at its top: saying so would have it laid out before its time.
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
      // The list shows another folder by now, with a position of its own.
      clearTimeout(timer);
      element.removeEventListener('scroll', wait);
      window.removeEventListener('pointerdown', tell, true);
      window.removeEventListener('keydown', tell, true);
    };
  }, [scroller, rememberPosition]);

  return { scrollTop, focusedId };
}
