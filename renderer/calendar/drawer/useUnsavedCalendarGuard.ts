import { useEffect, useEffectEvent, useRef } from 'react';

const RAIL_BUTTON = '[data-app-rail] button';

interface UnsavedGuard {
  active: boolean;
  unsaved: boolean;
  /** A change is being sent. It goes on while the calendar is not shown, so that nobody has to wait for it. */
  isChanging: () => boolean;
  /** Runs the step after the person has agreed to lose what is unsaved. */
  leave: (step: () => void) => void;
}

/**
 * Asks before unsaved work would be lost by leaving the calendar. The end of the page loses none (`useKeptEventDraft`), and
 * asks nothing.
 */
export function useUnsavedCalendarGuard({ active, unsaved, isChanging, leave }: UnsavedGuard): void {
  const isLetThrough = useRef(false);
  const onClick = useEffectEvent((event: MouseEvent) => {
    const button = event.target instanceof Element ? event.target.closest<HTMLElement>(RAIL_BUTTON) : null;
    if (!button || isLetThrough.current || isChanging()) return;
    event.preventDefault();
    event.stopPropagation();
    leave(() => {
      isLetThrough.current = true;
      button.click();
      isLetThrough.current = false;
    });
  });
  useEffect(() => {
    if (!active || !unsaved) return;
    const listener = (event: MouseEvent) => onClick(event);
    window.addEventListener('click', listener, true);
    return () => window.removeEventListener('click', listener, true);
  }, [active, unsaved]);
}
