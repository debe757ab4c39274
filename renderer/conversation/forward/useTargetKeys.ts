import { type KeyboardEvent, type RefObject, useEffect, useState } from 'react';
import type { ForwardTarget } from './forwardState';

interface TargetKeys {
  targets: readonly ForwardTarget[];
  /** The first result: what stands above it was chosen before. */
  firstResult: number;
  query: string;
  searching: boolean;
  hasFailed: boolean;
  /** Set while Enter waits for the answer to what is typed. */
  isChoiceAwaited: RefObject<boolean>;
  onToggle: (target: ForwardTarget) => void;
}

/** Lets the search field choose: arrows move through the list, Enter ticks. Gives the row that Enter is for. */
export function useTargetKeys({ targets, firstResult, query, searching, onToggle, ...search }: TargetKeys) {
  const { hasFailed, isChoiceAwaited } = search;
  const [moved, setMoved] = useState<{ query: string; roomId: number } | null>(null);
  const movedTo = moved?.query === query ? targets.findIndex(({ roomId }) => roomId === moved.roomId) : -1;
  const active = movedTo >= 0 ? movedTo : firstResult;

  const toggleActive = () => {
    const target = targets[active];
    if (!target) return;
    onToggle(target);
    // The chosen one may move to another place in the list.
    setMoved({ query, roomId: target.roomId });
  };
  // Who types fast presses Enter before the answer is there; it is meant for what they typed.
  useEffect(() => {
    if (searching || !isChoiceAwaited.current) return;
    isChoiceAwaited.current = false;
    // After a failure the list still answers an earlier text.
    if (!hasFailed) toggleActive();
  });

  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    if (event.nativeEvent.isComposing || event.ctrlKey || event.metaKey) return;
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (step) {
      event.preventDefault();
      const next = targets[Math.min(Math.max(active + step, 0), targets.length - 1)];
      if (next) setMoved({ query, roomId: next.roomId });
    } else if (event.key === 'Enter') {
      event.preventDefault();
      if (searching) isChoiceAwaited.current = true;
      else toggleActive();
      // The next name is typed over this one.
      event.currentTarget.select();
    } else {
      isChoiceAwaited.current = false;
    }
  };
  return { active, onKeyDown, onPoint: (roomId: number) => setMoved({ query, roomId }) };
}
