interface SectionBox {
  key: string;
  top: number;
  height: number;
}

interface Scroll {
  top: number;
  /** What can be seen at once. */
  height: number;
  contentHeight: number;
}

/** The tab that was clicked holds while the body scrolls to its section. */
export interface ClickLock {
  key: string;
  target: number;
  until: number;
}

const NEAR = 4;
const READING_LINE = 100;

/** A click holds on for as long as nobody scrolls away from where it led. */
export const isLockOver = ({ target, until }: ClickLock, scrollTop: number, now: number): boolean =>
  now >= until && Math.abs(scrollTop - target) > NEAR;

/** Which section is being read; null without any. */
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
  // The last section may be too short to come up to the line.
  if (room > 2 && scroll.top > 0 && scroll.top >= room - 2) return sections.at(-1)?.key ?? null;
  const line = scroll.top + Math.min(READING_LINE, scroll.height / 3);
  return (sections.findLast(({ top }) => top <= line) ?? first).key;
}
