/*
 * Renders the whole emoji panel as a dialog in a portal, at a position measured from the anchor
 * button. Document listeners decide how it ends: a mouse press or focus change outside both the
 * picker and the anchor calls onClose, while Escape pressed inside the picker calls onLeave. A
 * chosen emoji is reported through onPick together with whether the user has already given it. The
 * component never hides itself, so the parent has to unmount it.
 */
import { Portal } from '@mantine/core';
import { type CSSProperties, type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useSelector } from 'react-redux';
import { selectCurrentUserId } from '../../auth/authSelectors';
import { EmojiPickerPanel } from '../../composer/pieces/EmojiPickerPanel';
import { translator } from '../../foundation/text/translator';
import type { Reaction } from '../../server/chatAdapters/records';
import { emojiPickerViewport, placeFullEmojiPicker } from '../rendering/fullEmojiPicker';
import styles from './reactions.module.css';
import { hasReacted } from './undoReactionChange';

interface FullReactionPickerProps {
  anchor: RefObject<HTMLElement | null>;
  reactions: readonly Reaction[];
  testId?: string;
  onPick: (emoji: string, isMine: boolean) => void;
  /** By keyboard: the focus goes back to what opened it. */
  onLeave: () => void;
  /** The person has gone on elsewhere. */
  onClose: () => void;
}

/** All emoji, over the page. */
export function FullReactionPicker({ anchor, reactions, testId, onPick, onLeave, onClose }: FullReactionPickerProps) {
  const userId = Number(useSelector(selectCurrentUserId));
  const picker = useRef<HTMLDivElement>(null);
  // The initializer runs on the first render only, so the picker doesn't follow the button when
  // the page scrolls or the window is resized.
  const [place] = useState(() => {
    const box = anchor.current?.getBoundingClientRect();
    return box ? placeFullEmojiPicker(box, emojiPickerViewport()) : { top: 0, left: 0 };
  });

  const closeFromOutside = useEffectEvent(({ target }: Event) => {
    // The anchor counts as inside. Otherwise the mouse press on it would close the picker, and the
    // click that follows would find it closed already.
    const isInside = [picker, anchor].some(({ current }) => current?.contains(target as Node));
    if (!isInside) onClose();
  });
  const leaveByKey = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== 'Escape' || !picker.current?.contains(event.target as Node)) return;
    event.preventDefault();
    event.stopPropagation();
    onLeave();
  });
  useEffect(() => {
    // One signal removes all three listeners on unmount. They are attached once, and the effect
    // events still see the callbacks of the latest render.
    const end = new AbortController();
    const { signal } = end;
    document.addEventListener('mousedown', (event) => closeFromOutside(event), { signal });
    document.addEventListener('focusin', (event) => closeFromOutside(event), { signal });
    // The emoji's own search keeps its keys to itself.
    document.addEventListener('keydown', (event) => leaveByKey(event), { signal, capture: true });
    return () => end.abort();
  }, []);

  const style = { '--reaction-picker-top': `${place.top}px`, '--reaction-picker-left': `${place.left}px` };
  return (
    <Portal>
      <div
        ref={picker}
        role="dialog"
        aria-label={translator.__('chat_more_emoji')}
        className={styles.fullPicker}
        style={style as CSSProperties}
        data-testid={testId && `${testId}-full-picker`}
        onKeyDown={(event) => event.stopPropagation()}
      >
        <EmojiPickerPanel
          show
          autoFocus
          onEmojiSelect={({ native }) => onPick(native, hasReacted(reactions, native, userId))}
        />
      </div>
    </Portal>
  );
}
