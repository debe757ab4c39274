import { Portal } from '@mantine/core';
import { type CSSProperties, type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import { EmojiPickerPanel } from '../../composer/pieces/EmojiPickerPanel';
import { emojiPickerViewport, placeFullEmojiPicker } from './fullEmojiPicker';
import styles from './reactions.module.css';

interface FullEmojiPickerProps {
  anchor: RefObject<HTMLElement | null>;
  label: string;
  testId?: string;
  onPick: (emoji: string) => void;
  /**
   * Called when the user closes the picker with the keyboard. The focus must then return to the text that the user was
   * writing, or else to the button that opened the picker.
   */
  onLeave: () => void;
  /** Called when the user clicks or focuses something outside the picker. */
  onClose: () => void;
}

export function FullEmojiPicker({ anchor, label, testId, onPick, onLeave, onClose }: FullEmojiPickerProps) {
  const picker = useRef<HTMLDivElement>(null);
  const [place] = useState(() => {
    const box = anchor.current?.getBoundingClientRect();
    return box ? placeFullEmojiPicker(box, emojiPickerViewport()) : { top: 0, left: 0 };
  });

  const closeFromOutside = useEffectEvent(({ target }: Event) => {
    const isInside = [picker, anchor].some(({ current }) => current?.contains(target as Node));
    if (!isInside) onClose();
  });
  useEffect(() => {
    const end = new AbortController();
    const { signal } = end;
    document.addEventListener('mousedown', (event) => closeFromOutside(event), { signal });
    document.addEventListener('focusin', (event) => closeFromOutside(event), { signal });
    return () => end.abort();
  }, []);

  const style = { '--reaction-picker-top': `${place.top}px`, '--reaction-picker-left': `${place.left}px` };
  return (
    <Portal>
      <div
        ref={picker}
        role="dialog"
        aria-label={label}
        className={styles.fullPicker}
        style={style as CSSProperties}
        data-testid={testId}
        onKeyDown={(event) => event.stopPropagation()}
      >
        <EmojiPickerPanel show autoFocus onLeave={onLeave} onEmojiSelect={({ native }) => onPick(native)} />
      </div>
    </Portal>
  );
}
