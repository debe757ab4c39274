import { useSyncExternalStore } from 'react';

const query = () => matchMedia(`(resolution: ${devicePixelRatio}dppx)`);

function watchPixelRatio(onChange: () => void): () => void {
  // A media query matches only one pixel ratio. After each change, a new query is needed for the new ratio.
  let current = query();
  const hear = () => {
    current.removeEventListener('change', hear);
    current = query();
    current.addEventListener('change', hear);
    onChange();
  };
  current.addEventListener('change', hear);
  return () => current.removeEventListener('change', hear);
}

/** Returns the screen pixels per display pixel. The value changes when the window moves to another screen. */
export const usePixelRatio = (): number => useSyncExternalStore(watchPixelRatio, () => devicePixelRatio);
