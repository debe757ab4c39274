/*
 * Keeps the state of a text search in the conversation and handles its keys. The query and the
 * selected ID are returned for rendering; after each render, a layout effect reads the highlighted
 * elements back from the list, updates the matches and the selection, and scrolls if that was
 * requested. Opening records the scroll position and focus, which closing puts back.
 */
import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { isComposing } from '../../../foundation/controls/isComposing';
import { letterOf } from '../../../foundation/controls/letterOf';
import { isDialogOpen } from '../../../foundation/dialogs/useIsTopDialog';
import type { AskAiReadingPosition } from '../../state/askAiState';
import { topToShow } from './scrollPositions';
import type { AskAiReading } from './useAskAiReadingPosition';

interface FindOptions {
  isOpen: boolean;
  setOpen: (isOpen: boolean) => void;
  /** False in the panel next to a chat. Only the assistant's own page has this search. */
  isOffered: boolean;
  /** Changes when another conversation is shown, but not when a new conversation gets its ID from the server. */
  shownCount: number;
  reading: Pick<AskAiReading, 'list' | 'capture' | 'restore' | 'scrollTo'>;
}

interface AskAiFindInConversation {
  query: string;
  activeId: string;
  input: RefObject<HTMLInputElement | null>;
  count: number;
  /** Number of the selected match, starting at 1. 0 when there are no matches. */
  current: number;
  show: () => void;
  close: () => void;
  changeQuery: (query: string) => void;
  move: (step: 1 | -1) => void;
}

const isSameList = (one: readonly string[], other: readonly string[]) =>
  one.length === other.length && one.every((id, place) => id === other[place]);

/**
 * Searches for text in the open conversation. Closing the search restores the scroll position and the keyboard focus.
 */
export function useAskAiFindInConversation(options: FindOptions): AskAiFindInConversation {
  const { isOpen, setOpen, isOffered, shownCount, reading } = options;
  const [query, setQuery] = useState('');
  const [activeId, setActiveId] = useState('');
  const [matches, setMatches] = useState<readonly string[]>([]);
  const input = useRef<HTMLInputElement>(null);
  const before = useRef<{ position: AskAiReadingPosition | null; focused: Element | null } | null>(null);
  // Holds only the sections that the search opened itself, so that closing it leaves the user's
  // open sections alone.
  const opened = useRef(new Set<HTMLDetailsElement>());
  // Set by opening, typing and moving. Other renders, such as those for a growing answer, must not
  // move the list.
  const mustScroll = useRef(false);

  function closeSections(): void {
    for (const section of opened.current) section.open = false;
    opened.current.clear();
  }
  function show(): void {
    if (!isOffered) return;
    // When already open, the saved position must not be overwritten with one reached by searching.
    if (isOpen) {
      input.current?.select();
      return;
    }
    before.current = { position: reading.capture(), focused: document.activeElement };
    mustScroll.current = true;
    setOpen(true);
  }
  function close(): void {
    // Sections are closed before the position is restored, because closing them changes the layout
    // that `restore` measures.
    closeSections();
    setOpen(false);
    const { position, focused } = before.current ?? {};
    before.current = null;
    if (position) reading.restore(position);
    if (focused instanceof HTMLElement && focused.isConnected) focused.focus({ preventScroll: true });
  }
  function changeQuery(next: string): void {
    mustScroll.current = true;
    setQuery(next);
    // With no ID selected, the layout effect picks the first match.
    setActiveId('');
  }
  function move(step: 1 | -1): void {
    if (matches.length === 0) return;
    mustScroll.current = true;
    // Adding the length keeps the number from going negative. With three matches and the first
    // selected, a step of -1 gives 0 - 1 + 3 = 2, the last one.
    const place = Math.max(0, matches.indexOf(activeId)) + step + matches.length;
    setActiveId(matches[place % matches.length] ?? '');
  }

  useEffect(() => {
    if (isOpen) input.current?.select();
  }, [isOpen]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the search ends when another conversation is opened
  useEffect(
    () => () => {
      // Unlike `close`, this doesn't restore the position, which belongs to the conversation being
      // left.
      closeSections();
      before.current = null;
      setOpen(false);
      setQuery('');
      setActiveId('');
      setMatches([]);
    },
    [shownCount, isOffered],
  );

  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, altKey, shiftKey } = event;
    if (event.defaultPrevented || isComposing(event) || isDialogOpen()) return;
    const isFind = letterOf(event) === 'f' && (ctrlKey || metaKey) && !altKey && !shiftKey;
    // Escape is left to other handlers while the search is closed.
    if (!isFind && !(key === 'Escape' && isOpen)) return;
    event.preventDefault();
    if (isFind) show();
    else close();
  });
  useEffect(() => {
    if (!isOffered) return;
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, [isOffered]);

  // The matches are counted by their highlighted elements, which exist only after rendering.
  useLayoutEffect(() => {
    const list = reading.list.current;
    if (!isOpen || !list) return;
    const marks = [...list.querySelectorAll<HTMLElement>('[data-askai-find-id]')];
    // Several elements can share one ID, for example when a match crosses elements, and they count
    // as one match.
    const ids = [...new Set(marks.map((mark) => mark.dataset.askaiFindId ?? ''))];
    // `ids` is a new array each time. Setting it without this comparison would cause a render
    // after every render, without end.
    if (!isSameList(ids, matches)) setMatches(ids);
    const active = ids.includes(activeId) ? activeId : (ids[0] ?? '');
    if (active !== activeId) setActiveId(active);
    if (!mustScroll.current) return;
    // Cleared even if there is no match, so that one appearing later doesn't move the list.
    mustScroll.current = false;
    const mark = marks.find((each) => each.dataset.askaiFindId === active);
    if (!mark) return;
    // Opens all closed sections around the match, from the inside out. This must happen before
    // measuring, as a match in a closed section has no place in the layout.
    for (let section = mark.closest('details'); section && list.contains(section); ) {
      if (!section.open) {
        section.open = true;
        opened.current.add(section);
      }
      section = section.parentElement?.closest('details') ?? null;
    }
    reading.scrollTo(topToShow(list, mark, 0.5));
  });

  // `indexOf` returns -1 for an unknown ID, which becomes 0 here.
  const current = matches.indexOf(activeId) + 1;
  return { query, activeId, input, count: matches.length, current, show, close, changeQuery, move };
}
