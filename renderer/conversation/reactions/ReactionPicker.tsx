/*
 * Combines the toggle button with two views: the small palette in a popover and the picker with
 * all emoji. The parent owns open, while isFull is kept here and selects the view, so the two are
 * never shown together. Every way of closing runs through change, which also resets isFull; leave
 * additionally returns the focus. A pick closes first and then reports an add or a remove.
 */
import { Popover } from '@mantine/core';
import { SmilePlus } from 'lucide-react';
import { useRef, useState } from 'react';
import { useSelector } from 'react-redux';
import { selectCurrentUserId } from '../../auth/authSelectors';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { returnFocusToText } from '../../foundation/inputGuard/intendedTextField';
import { translator } from '../../foundation/text/translator';
import type { Reaction } from '../../server/chatAdapters/records';
import { FullEmojiPicker } from './FullEmojiPicker';
import { emojiPickerViewport } from './fullEmojiPicker';
import { hasReacted } from './hasReacted';
import { ReactionPalette } from './ReactionPalette';
import { useCloseWithRow } from './useCloseWithRow';

interface ReactionPickerProps {
  reactions: readonly Reaction[];
  /** If false, the user can only remove their own reactions. */
  canAddReactions?: boolean;
  open: boolean;
  onOpenChange: (isOpen: boolean) => void;
  handleEmojiClick: (emoji: string, action: 'add' | 'remove') => void;
  /** HTML ID of the message's row. The picker closes when the pointer has left both this row and the picker. */
  rowId?: string;
  toggleId?: string;
  toggleTestId?: string;
  testId?: string;
  hasCloseButton?: boolean;
}

export function ReactionPicker(props: ReactionPickerProps) {
  const { reactions, canAddReactions = true, open, onOpenChange, handleEmojiClick, rowId, toggleId } = props;
  const { toggleTestId, testId, hasCloseButton } = props;
  const userId = Number(useSelector(selectCurrentUserId));
  const [isFull, setFull] = useState(false);
  const toggle = useRef<HTMLButtonElement>(null);
  const palette = useRef<HTMLDivElement>(null);
  const label = translator.__('chat_add_reaction');

  const change = (isOpen: boolean) => {
    // Without this reset, the next opening would start with all emoji instead of the palette.
    if (!isOpen) setFull(false);
    // The parent only hears of real changes, so closing an already closed picker is harmless.
    if (isOpen !== open) onOpenChange(isOpen);
  };
  const leave = () => {
    change(false);
    returnFocusToText(toggle.current);
  };
  const pick = (emoji: string, isMine: boolean) => {
    // The picker closes and gives back the focus before the reaction is handled. That way, the
    // focus doesn't wait for whatever the handler does.
    leave();
    // The same click toggles: an emoji that the user has already given is removed, any other is
    // added.
    handleEmojiClick(emoji, isMine ? 'remove' : 'add');
  };
  // The title bar is measured only while the picker is open, which spares closed pickers a layout
  // read on each render. The popover uses the value as top padding when it decides whether to
  // flip.
  const titleBarEnd = open ? emojiPickerViewport().top : 0;
  // Leaving the row closes only the palette. The full picker lies elsewhere on the page, so the
  // pointer has to leave the row to reach it.
  useCloseWithRow(rowId, palette, open && !isFull, () => change(false));

  return (
    <>
      <Popover
        opened={open && !isFull}
        onChange={(isOpen) => !isFull && change(isOpen)}
        position="top-end"
        offset={4}
        middlewares={{ shift: true, flip: { padding: { top: titleBarEnd } } }}
        closeOnEscape={false}
        withRoles={false}
        shadow="var(--shadow-raised)"
      >
        <Popover.Target>
          <button
            ref={toggle}
            type="button"
            id={toggleId}
            className={controls.iconButton}
            title={label}
            aria-haspopup="dialog"
            aria-expanded={open}
            data-testid={toggleTestId}
            onClick={() => change(!open)}
          >
            <Icon icon={SmilePlus} />
          </button>
        </Popover.Target>
        <Popover.Dropdown p={0} ref={palette}>
          <ReactionPalette
            reactions={reactions}
            canAddReactions={canAddReactions}
            testId={testId}
            hasCloseButton={hasCloseButton}
            onPick={pick}
            onMore={() => setFull(true)}
            onLeave={leave}
          />
        </Popover.Dropdown>
      </Popover>
      {open && isFull && (
        <FullEmojiPicker
          anchor={toggle}
          label={translator.__('chat_more_emoji')}
          testId={testId && `${testId}-full-picker`}
          onPick={(emoji) => pick(emoji, hasReacted(reactions, emoji, userId))}
          onLeave={leave}
          onClose={() => change(false)}
        />
      )}
    </>
  );
}
