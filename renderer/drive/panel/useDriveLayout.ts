import { useEffect, useState } from 'react';

const WIDE = 1040;

/** The navigation closes when the window becomes narrower than `WIDE` pixels, and opens when it becomes wider. */
export function useDriveLayout() {
  const [narrow, setNarrow] = useState(() => window.innerWidth < WIDE);
  const [navOpen, setNavOpen] = useState(!narrow);
  useEffect(() => {
    const isNarrow = matchMedia(`(max-width: ${WIDE - 1}px)`);
    const follow = ({ matches }: Pick<MediaQueryListEvent, 'matches'>) => {
      setNarrow(matches);
      setNavOpen(!matches);
    };
    isNarrow.addEventListener('change', follow);
    return () => isNarrow.removeEventListener('change', follow);
  }, []);
  return { narrow, navOpen, setNavOpen };
}
