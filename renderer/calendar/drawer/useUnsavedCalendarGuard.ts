import { useEffect, useEffectEvent, useRef } from 'react';

const RAIL_BUTTON = '[data-app-rail] button';

interface UnsavedGuard {
  active: boolean;
  unsaved: boolean;
  /** True while a change is being sent. The user may leave the calendar then, because the request continues. */
  isChanging: () => boolean;
  /** Closes the open event and runs `step`, after the user has agreed to discard unsaved changes. */
  leave: (step: () => void) => void;
}

/**
 * Asks the user for confirmation before they leave the calendar through the navigation rail with unsaved changes. When
 * the whole page closes, no question is needed, because `useSavedEventDraft` restores the changes later.
 */
export function useUnsavedCalendarGuard({ active, unsaved, isChanging, leave }: UnsavedGuard): void {
  const isLetThrough = useRef(false);
  const onPress = useEffectEvent((event: MouseEvent) => {
    const button = event.target instanceof Element ? event.target.closest<HTMLElement>(RAIL_BUTTON) : null;
    if (!button || isLetThrough.current || isChanging()) return;
    event.preventDefault();
    event.stopPropagation();
    // Stopping `mousedown` keeps the keyboard focus in the form, because the user may decide to continue editing.
    if (event.type === 'mousedown') return;
    leave(() => {
      isLetThrough.current = true;
      button.focus();
      button.click();
      isLetThrough.current = false;
    });
  });
  useEffect(() => {
    if (!active || !unsaved) return;
    const listener = (event: MouseEvent) => onPress(event);
    for (const type of ['mousedown', 'click'] as const) window.addEventListener(type, listener, true);
    return () => {
      for (const type of ['mousedown', 'click'] as const) window.removeEventListener(type, listener, true);
    };
  }, [active, unsaved]);
}
