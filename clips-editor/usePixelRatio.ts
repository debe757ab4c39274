import { useSyncExternalStore } from 'react';

const query = () => matchMedia(`(resolution: ${devicePixelRatio}dppx)`);

function watchPixelRatio(onChange: () => void): () => void {
  // A media query matches only one ratio, so each change needs a new one.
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

/** Screen pixels per display pixel. Updated when the window moves to another screen. */
export const usePixelRatio = (): number => useSyncExternalStore(watchPixelRatio, () => devicePixelRatio);
