/*
 * Keeps the selected tab in step with the scroll position of `body`. Scrolling, resizing and
 * changed tabs lead through `lookSoon` to `look`, which measures the sections and lets
 * `pickReadSection` choose. `goTo` works the other way: it scrolls to a section and sets a lock,
 * which `look` respects, so the clicked tab stays selected on the way.
 */
import { type RefObject, useCallback, useEffect, useRef, useState } from 'react';
import { type ClickLock, isLockOver, pickReadSection } from './sectionSpy';
import { headingIdOf, isReportable, type SectionTab } from './sectionTabs';

const LOCK_MS = 800;

interface SectionSpyOptions {
  body: RefObject<HTMLElement | null>;
  tabs: readonly SectionTab[];
  /** Key of the selected tab, as in the Redux store. */
  activeTab: string;
  onTabChange: (key: string) => void;
}

function elementOf(body: HTMLElement, { key, sectionId }: SectionTab): HTMLElement | null {
  const headingId = headingIdOf(key);
  const selector = headingId === null ? `#${sectionId}` : `[data-ai-id="${CSS.escape(headingId)}"]`;
  return body.querySelector<HTMLElement>(selector);
}

/** Finds out which section is being read, and scrolls to a section when its tab is clicked. */
export function useSectionSpy({ body, tabs, activeTab, onTabChange }: SectionSpyOptions) {
  const [readKey, setReadKey] = useState<string | null>(null);
  const lock = useRef<ClickLock | null>(null);
  const frame = useRef(0);
  // The read section can vanish when the tabs change. The first tab is then selected, and
  // `activeTab` counts only if there are no tabs.
  const isKnown = tabs.some(({ key }) => key === readKey);
  const activeKey = (isKnown ? readKey : tabs[0]?.key) ?? activeTab;
  // Lets the callbacks below read current values without depending on them, so the listeners
  // aren't attached again on each render.
  const latest = useRef({ tabs, activeKey, onTabChange });
  latest.current = { tabs, activeKey, onTabChange };

  const activate = useCallback((key: string) => {
    const { activeKey: before, onTabChange: report } = latest.current;
    setReadKey(key);
    // Headings are selected only locally, because the store can't keep them.
    if (key !== before && isReportable(key)) report(key);
  }, []);

  const look = useCallback(() => {
    const element = body.current;
    if (!element) return;
    const { scrollTop, clientHeight, scrollHeight } = element;
    const now = Date.now();
    if (lock.current && isLockOver(lock.current, scrollTop, now)) lock.current = null;
    // Turns viewport positions into positions within the content. Example: with the body at 50,
    // scrolled by 300, a section at 120 has its top at 370.
    const offset = scrollTop - element.getBoundingClientRect().top;
    const sections = latest.current.tabs.flatMap((tab) => {
      const box = elementOf(element, tab)?.getBoundingClientRect();
      return box ? [{ key: tab.key, top: box.top + offset, height: box.height }] : [];
    });
    const scroll = { top: scrollTop, height: clientHeight, contentHeight: scrollHeight };
    const key = pickReadSection(sections, scroll, lock.current, now);
    if (key !== null) activate(key);
  }, [activate, body]);

  const lookSoon = useCallback(() => {
    // Replaces a frame that is still waiting, so a burst of events measures only once.
    cancelAnimationFrame(frame.current);
    frame.current = requestAnimationFrame(look);
  }, [look]);

  useEffect(() => {
    const element = body.current;
    if (!element) return undefined;
    element.addEventListener('scroll', lookSoon, { passive: true });
    const observer = typeof ResizeObserver === 'undefined' ? null : new ResizeObserver(lookSoon);
    // Observes the children too, because growing content moves sections without resizing the body.
    for (const watched of [element, ...element.children]) observer?.observe(watched);
    return () => {
      element.removeEventListener('scroll', lookSoon);
      observer?.disconnect();
      cancelAnimationFrame(frame.current);
    };
  }, [body, lookSoon]);

  // A string, so the effect runs when the keys change and not for each new array.
  const tabKeys = tabs.map(({ key }) => key).join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the positions of the sections depend on the tabs
  useEffect(lookSoon, [lookSoon, tabKeys]);

  function goTo(tab: SectionTab, byKey: boolean): void {
    const element = body.current;
    const section = element && elementOf(element, tab);
    if (element && section) {
      const top = section.getBoundingClientRect().top - element.getBoundingClientRect().top + element.scrollTop;
      // Limits the target to what scrolling can reach, or `isLockOver` would compare with an
      // impossible position. Example: a section at 1200 in 1500 of content with 600 visible gives
      // 900.
      const target = Math.max(0, Math.min(top, element.scrollHeight - element.clientHeight));
      lock.current = { key: tab.key, target, until: Date.now() + LOCK_MS };
      element.scrollTo({ top: target, behavior: 'smooth' });
      if (byKey) {
        // Makes the section focusable by script without adding it to the Tab order.
        if (!section.hasAttribute('tabindex') && !section.isContentEditable) section.tabIndex = -1;
        // A scroll caused by the focus would disturb the smooth one.
        section.focus({ preventScroll: true });
      }
    }
    activate(tab.key);
  }
  return { activeKey, goTo };
}
