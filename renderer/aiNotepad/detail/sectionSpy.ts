interface SectionBox {
  key: string;
  top: number;
  height: number;
}

interface Scroll {
  top: number;
  /** Height of the visible part of the page. */
  height: number;
  contentHeight: number;
}

/** Keeps the clicked tab selected until the user scrolls away from its section. */
export interface ClickLock {
  key: string;
  target: number;
  until: number;
}

const NEAR = 4;
const READING_LINE = 100;

/**
 * True when the user has scrolled away from the section whose tab was clicked. False while the page is still scrolling
 * to that section.
 */
export const isLockOver = ({ target, until }: ClickLock, scrollTop: number, now: number): boolean =>
  now >= until && Math.abs(scrollTop - target) > NEAR;

/** Returns the key of the section that is being read. Null without sections. */
export function pickReadSection(
  sections: readonly SectionBox[],
  scroll: Scroll,
  lock: ClickLock | null,
  now: number,
): string | null {
  if (lock && now < lock.until) return lock.key;
  const [first] = sections;
  if (!first || scroll.height === 0) return first?.key ?? null;
  const isSeen = ({ top, height }: SectionBox) => top < scroll.top + scroll.height && top + height > scroll.top;
  const preferred = sections.find(({ key }) => key === lock?.key);
  if (preferred && isSeen(preferred)) return preferred.key;
  const room = scroll.contentHeight - scroll.height;
  // A section is being read when its top reaches `READING_LINE`. The last section may be too short for that, so it
  // counts as being read at the end of the page.
  if (room > 2 && scroll.top > 0 && scroll.top >= room - 2) return sections.at(-1)?.key ?? null;
  const line = scroll.top + Math.min(READING_LINE, scroll.height / 3);
  return (sections.findLast(({ top }) => top <= line) ?? first).key;
}
