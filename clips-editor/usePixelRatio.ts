import { useSyncExternalStore } from 'react';

const query = () => matchMedia(`(resolution: ${devicePixelRatio}dppx)`);

function watchPixelRatio(onChange: () => void): () => void {
  // The question is about one ratio, so each change asks anew.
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

/** Screen pixels a display pixel, also after the window went to another screen. */
export const usePixelRatio = (): number => useSyncExternalStore(watchPixelRatio, () => devicePixelRatio);
