import { useEffect, useState } from 'react';

const WIDE = 1040;

/** Whether the window is narrow, and whether the navigation shows: crossing the line opens or closes it. */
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
