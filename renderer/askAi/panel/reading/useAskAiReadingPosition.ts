import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import type { AskAiMessageRecord } from '../../records/askAiRecords';
import type { AskAiReadingPosition } from '../../state/askAiState';
import { distanceToEnd, isNearEnd, readPosition, topOfPosition } from './scrollPositions';

/** The scroll position is saved when the user hasn't scrolled for this many milliseconds. */
const SAVE_AFTER_MS = 100;

interface ReadingPositionOptions {
  messages: readonly AskAiMessageRecord[];
  conversationId: string | null;
  isStreaming: boolean;
  /** True while something else controls the scroll position, for example the find bar. */
  isPaused: boolean;
  readStored: () => AskAiReadingPosition | undefined;
  onSave: (position: AskAiReadingPosition) => void;
}

export interface AskAiReading {
  list: RefObject<HTMLDivElement | null>;
  content: RefObject<HTMLDivElement | null>;
  /** True when the end of the conversation is below the visible part. */
  isJumpOffered: boolean;
  onScroll: () => void;
  jumpToLatest: () => void;
  /** Stops scrolling along with new text. Called when the user clicks or selects something. */
  pauseFollowing: () => void;
  capture: () => AskAiReadingPosition | null;
  restore: (position: AskAiReadingPosition) => void;
  /**
   * Scrolls the list to `top`. Unlike scrolling by the user, this doesn't stop the list from scrolling along with new
   * text.
   */
  scrollTo: (top: number) => void;
}

/**
 * Scrolls along with a growing answer while the user is at the end of the conversation. If they have scrolled up, the
 * position is kept.
 */
export function useAskAiReadingPosition(options: ReadingPositionOptions): AskAiReading {
  const { messages, conversationId, isStreaming, isPaused, readStored, onSave } = options;
  const list = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const isFollowing = useRef(true);
  const lastPosition = useRef<AskAiReadingPosition | undefined>(undefined);
  /** The last known scroll position. If the list is at another position, the user has scrolled. */
  const lastTop = useRef(0);
  const saving = useRef<{ timer: ReturnType<typeof setTimeout>; run: () => void } | null>(null);
  const shown = useRef<{ conversationId: string | null; count: number; isStreaming: boolean } | null>(null);
  const [isJumpOffered, setJumpOffered] = useState(false);

  function move(top: number): void {
    if (!list.current) return;
    if (Math.abs(list.current.scrollTop - top) > 1) list.current.scrollTop = top;
    lastTop.current = list.current.scrollTop;
  }
  const offerJump = () => setJumpOffered(list.current !== null && !isFollowing.current && !isNearEnd(list.current));
  const capture = () => list.current && readPosition(list.current, isFollowing.current);

  function storeSoon(position: AskAiReadingPosition): void {
    clearTimeout(saving.current?.timer);
    const run = () => {
      clearTimeout(saving.current?.timer);
      saving.current = null;
      onSave(position);
    };
    saving.current = { run, timer: setTimeout(run, SAVE_AFTER_MS) };
  }
  function save(): void {
    if (isPaused || !shown.current) return;
    const stored = readStored();
    if (isFollowing.current && !saving.current && (!stored || stored.following)) {
      lastPosition.current = stored;
      return;
    }
    const position = capture();
    if (!position) return;
    lastPosition.current = position;
    storeSoon(position);
  }
  function jumpToLatest(): void {
    if (isPaused || !list.current) return;
    isFollowing.current = true;
    setJumpOffered(false);
    move(list.current.scrollHeight);
    save();
  }
  function show(position: AskAiReadingPosition): void {
    if (list.current) move(topOfPosition(list.current, position));
    offerJump();
  }
  function restore(position: AskAiReadingPosition): void {
    isFollowing.current = position.following;
    lastPosition.current = position;
    show(position);
    storeSoon(position);
  }
  function pauseFollowing(): void {
    if (isPaused || !list.current) return;
    isFollowing.current = false;
    offerJump();
    save();
  }
  function scrollTo(top: number): void {
    move(top);
    offerJump();
    save();
  }
  function onScroll(): void {
    if (isPaused || !list.current || !shown.current) return;
    const moved = list.current.scrollTop - lastTop.current;
    if (Math.abs(moved) < 1) return;
    lastTop.current = list.current.scrollTop;
    // Scrolling up by a few pixels is enough to stop the list from scrolling along with new text.
    const isAtEnd = distanceToEnd(list.current) <= 1;
    isFollowing.current = isAtEnd || (moved > 0 && (isFollowing.current || isNearEnd(list.current)));
    offerJump();
    save();
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: the scroll position must be adjusted after each of these changes
  useLayoutEffect(() => {
    if (messages.length === 0) {
      shown.current = null;
      setJumpOffered(false);
      return;
    }
    if (isPaused) return;
    const before = shown.current;
    shown.current = { conversationId, count: messages.length, isStreaming };
    if (before?.conversationId === conversationId) {
      const isNews = before.count !== messages.length || isStreaming || before.isStreaming;
      if (isFollowing.current && isNews) jumpToLatest();
      return;
    }
    const stored = readStored();
    lastPosition.current = stored;
    isFollowing.current = stored?.following ?? true;
    if (stored && !stored.following) show(stored);
    else jumpToLatest();
  }, [conversationId, messages, isStreaming, isPaused]);

  const keepPlace = useEffectEvent(() => {
    if (isPaused || !shown.current) return;
    if (isFollowing.current) jumpToLatest();
    else if (lastPosition.current) show(lastPosition.current);
  });
  useEffect(() => () => saving.current?.run(), []);
  useEffect(() => {
    const observer = new ResizeObserver(keepPlace);
    if (list.current) observer.observe(list.current);
    if (content.current) observer.observe(content.current);
    return () => observer.disconnect();
  }, []);

  return { list, content, isJumpOffered, onScroll, jumpToLatest, pauseFollowing, capture, restore, scrollTo };
}
