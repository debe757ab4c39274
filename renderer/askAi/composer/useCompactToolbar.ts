import { type RefObject, useLayoutEffect, useState } from 'react';

/**
 * True when the toolbar is too narrow for the labels of its buttons and shows only their icons. When `tools` changes,
 * the width of the buttons is measured again.
 */
export function useCompactToolbar(bar: RefObject<HTMLElement | null>, tools: string): boolean {
  const [compactFor, setCompactFor] = useState<{ tools: string; isCompact: boolean; width: number } | null>(null);
  const isCompact = compactFor?.tools === tools && compactFor.isCompact;
  useLayoutEffect(() => {
    const element = bar.current;
    if (!element) return;
    const measure = () =>
      setCompactFor((known) => {
        const last = known?.tools === tools ? known : null;
        const shown = [...element.children]
          .map((child) => Math.max(child.scrollWidth, child.getBoundingClientRect().width))
          .filter(Boolean);
        const gap = Number.parseFloat(getComputedStyle(element).columnGap) || 0;
        // In compact mode, the labels are hidden, so the full width can't be measured. The last known width is used.
        const width = last?.isCompact ? last.width : shown.reduce((sum, each) => sum + each + gap, -gap);
        const isNarrow = width > element.clientWidth + 1;
        return last?.isCompact === isNarrow && last.width === width ? known : { tools, isCompact: isNarrow, width };
      });
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    for (const child of element.children) observer.observe(child);
    return () => observer.disconnect();
  }, [bar, tools]);
  return isCompact;
}
