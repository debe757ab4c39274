import { useCallback, useEffect, useRef } from 'react';

interface Follower {
  onMove: (event: PointerEvent) => void;
  onEnd?: () => void;
}

/**
 * Reports all movements of the pointer in the window until the mouse button is released. `follow` starts a drag, and
 * `stop` ends it.
 */
export function useWindowDrag(): { follow: (follower: Follower) => void; stop: () => void } {
  const end = useRef<(() => void) | null>(null);
  const stop = useCallback(() => end.current?.(), []);
  useEffect(() => stop, [stop]);
  const follow = useCallback(
    ({ onMove, onEnd }: Follower) => {
      stop();
      const move = (event: PointerEvent) => {
        // The user may have released the button outside the window, where the page gets no event. So the drag ends when
        // the pointer returns without a pressed button.
        if (event.buttons === 0) stop();
        else onMove(event);
      };
      end.current = () => {
        end.current = null;
        window.removeEventListener('pointermove', move);
        window.removeEventListener('pointerup', stop);
        window.removeEventListener('pointercancel', stop);
        onEnd?.();
      };
      window.addEventListener('pointermove', move);
      window.addEventListener('pointerup', stop);
      window.addEventListener('pointercancel', stop);
    },
    [stop],
  );
  return { follow, stop };
}
