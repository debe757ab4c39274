import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import type { AskAiMessageRecord } from '../../records/askAiRecords';
import type { AskAiReadingPosition } from '../../state/askAiState';
import { distanceToEnd, isNearEnd, readPosition, topOfPosition } from './scrollPlaces';

/** Scrolling tells of every step. */
const SAVE_AFTER_MS = 100;

interface ReadingPositionOptions {
  messages: readonly AskAiMessageRecord[];
  conversationId: string | null;
  isStreaming: boolean;
  /** Something else moves the list, such as a search in it. */
  isPaused: boolean;
  /** Where the person was in this conversation before. */
  readStored: () => AskAiReadingPosition | undefined;
  onSave: (position: AskAiReadingPosition) => void;
}

export interface AskAiReading {
  list: RefObject<HTMLDivElement | null>;
  content: RefObject<HTMLDivElement | null>;
  /** There is more below than the person sees. */
  isJumpOffered: boolean;
  onScroll: () => void;
  jumpToLatest: () => void;
  /** The person is at work in the list: it must not move on. */
  pauseFollowing: () => void;
  capture: () => AskAiReadingPosition | null;
  restore: (position: AskAiReadingPosition) => void;
  /** Moves the list without taking that for the person's own scrolling. */
  scrollTo: (top: number) => void;
}

/** Carries along whoever reads at the end of a conversation; whoever has scrolled up stays where they are. */
export function useAskAiReadingPosition(options: ReadingPositionOptions): AskAiReading {
  const { messages, conversationId, isStreaming, isPaused, readStored, onSave } = options;
  const list = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const isFollowing = useRef(true);
  const lastPosition = useRef<AskAiReadingPosition | undefined>(undefined);
  /** Where this hook has last scrolled to: any other place is the person's doing. */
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
    // A first small step up must be enough to leave an answer that grows.
    const isAtEnd = distanceToEnd(list.current) <= 1;
    isFollowing.current = isAtEnd || (moved > 0 && (isFollowing.current || isNearEnd(list.current)));
    offerJump();
    save();
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: the list is put right after each of these changes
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
