import { type RefObject, useLayoutEffect, useState } from 'react';
import { loadNavCollapsed, saveNavCollapsed } from './panelLayout';

/**
 * Width of the notepad in pixels below which the navigation would leave too little space for the open note. Must be the
 * same as in NotepadPanel.module.css.
 */
const NARROW = 932;

/** State of the notepad's navigation column. In a narrow window, the column opens on top of the list of notes. */
export function useNavigationColumn(panel: RefObject<HTMLElement | null>) {
  const [isCollapsed, setCollapsed] = useState(loadNavCollapsed);
  const [isNarrow, setNarrow] = useState(false);
  const [isOverlayOpen, setOverlayOpen] = useState(false);

  useLayoutEffect(() => {
    if (!panel.current) return undefined;
    const measure = () => setNarrow((panel.current?.clientWidth ?? NARROW) < NARROW);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(panel.current);
    return () => observer.disconnect();
  }, [panel]);

  return {
    isShown: isNarrow ? isOverlayOpen : !isCollapsed,
    isOverlay: isNarrow,
    closeOverlay: () => setOverlayOpen(false),
    toggle(): void {
      if (isNarrow) {
        setOverlayOpen(!isOverlayOpen);
        return;
      }
      setCollapsed(!isCollapsed);
      saveNavCollapsed(!isCollapsed);
    },
  };
}
