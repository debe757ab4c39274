/*
 * Navigation bar with one button per section and an optional menu at its end. The parent owns the
 * active tab and does the scrolling in the note, while the bar tracks which button the arrow keys
 * have reached. Only one button is in the Tab order at a time; arrow keys, Home and End move the
 * focus between the buttons, and a click or Enter opens one.
 */
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { translator } from '../../foundation/text/translator';
import styles from './MeetingSections.module.css';
import { type SectionTab, sectionLinkId } from './sectionTabs';

interface SectionBarProps {
  tabs: readonly SectionTab[];
  activeKey: string;
  isOutline: boolean;
  actionItemCount: number;
  /**
   * `byKey` is true when the tab was opened with the keyboard instead of a pointer.
   */
  onChoose: (tab: SectionTab, byKey: boolean) => void;
  redoMenu: ReactNode;
}

/**
 * Returns the position to move to, or null for other keys. The arrows wrap around: with 4 tabs,
 * right from 3 gives (3 + 1) % 4 = 0, and left from 0 gives (0 - 1 + 4) % 4 = 3. Without adding
 * `count`, the latter would be -1.
 */
function placeAfter(key: string, at: number, count: number): number | null {
  if (key === 'ArrowRight') return (at + 1) % count;
  if (key === 'ArrowLeft') return (at - 1 + count) % count;
  if (key === 'Home') return 0;
  return key === 'End' ? count - 1 : null;
}

/** Tabs that scroll to the sections of the note. All sections stay visible. */
export function SectionBar(props: SectionBarProps) {
  const { tabs, activeKey, isOutline, actionItemCount, onChoose, redoMenu } = props;
  const bar = useRef<HTMLElement>(null);
  /** The tab that the user has reached with the arrow keys, but not opened yet. */
  const [reachedKey, setReachedKey] = useState<string | null>(null);
  // Falls back to the active tab if the reached one has disappeared from `tabs`.
  const focusKey = tabs.some(({ key }) => key === reachedKey) ? reachedKey : activeKey;
  const linkOf = (key: string) => bar.current?.querySelector<HTMLElement>(`#${CSS.escape(sectionLinkId(key))}`);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the active tab may be outside the visible part of a narrow bar
  useEffect(() => {
    const link = linkOf(activeKey);
    // The bar isn't rendered with fewer than two tabs, so the ref can be null.
    if (!bar.current || !link) return;
    const [box, around] = [link.getBoundingClientRect(), bar.current.getBoundingClientRect()];
    // Scrolls just far enough to show the tab. If its left edge is at 80 and that of the bar at
    // 100, `scrollLeft` shrinks by 20.
    if (box.left < around.left) bar.current.scrollLeft -= around.left - box.left;
    else if (box.right > around.right) bar.current.scrollLeft += box.right - around.right;
  }, [activeKey]);

  function onKeyDown(event: KeyboardEvent): void {
    const at = Math.max(
      0,
      tabs.findIndex(({ key }) => key === focusKey),
    );
    // In right-to-left layouts the next tab is on the left, so the two arrow keys swap their
    // meaning.
    const isRightToLeft = getComputedStyle(event.currentTarget).direction === 'rtl';
    const mirrored: Record<string, string> = isRightToLeft ? { ArrowLeft: 'ArrowRight', ArrowRight: 'ArrowLeft' } : {};
    // For other keys the index becomes -1, which gives undefined, and the browser handles the key
    // as usual.
    const next = tabs[placeAfter(mirrored[event.key] ?? event.key, at, tabs.length) ?? -1];
    if (!next) return;
    event.preventDefault();
    setReachedKey(next.key);
    linkOf(next.key)?.focus();
  }

  return (
    <div className={styles.bar}>
      {tabs.length > 1 && (
        <nav
          ref={bar}
          aria-label={translator.__(isOutline ? 'ai_notepad_outline_nav' : 'ai_notepad_sections_nav')}
          onKeyDown={onKeyDown}
          onBlur={({ currentTarget, relatedTarget }) => {
            // Moving between the tabs also fires blur, so the reached tab is forgotten only when
            // the focus leaves the whole bar.
            if (!currentTarget.contains(relatedTarget)) setReachedKey(null);
          }}
        >
          {tabs.map((tab) => (
            <button
              key={tab.key}
              type="button"
              id={sectionLinkId(tab.key)}
              title={tab.label}
              aria-controls={tab.sectionId}
              aria-current={tab.key === activeKey || undefined}
              tabIndex={tab.key === focusKey ? 0 : -1}
              onClick={({ detail }) => {
                setReachedKey(null);
                // Browsers report a click count of 0 in `detail` when a button is activated with
                // the keyboard.
                onChoose(tab, detail === 0);
              }}
            >
              <span dir="auto">{tab.label}</span>
              {tab.key === 'action_items' && actionItemCount > 0 && <small>{`· ${actionItemCount}`}</small>}
            </button>
          ))}
        </nav>
      )}
      {redoMenu && <div className={styles.redo}>{redoMenu}</div>}
    </div>
  );
}
