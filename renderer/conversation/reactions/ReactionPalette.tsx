/*
 * Shows the configured reactions as a toolbar, with optional buttons for all emoji and for
 * closing. The first button gets the focus on mount, and from then on onKeyDown handles the keys:
 * targetOf calculates the next button, and Escape or Tab leaves the palette. Picking only reports
 * the emoji and whether the user already has it; closing and sending are left to the parent.
 */
import { Ellipsis, X } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { shallowEqual, useSelector } from 'react-redux';
import { Icon } from '../../foundation/controls/Icon';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { Reaction } from '../../server/chatAdapters/records';
import { hasReacted } from './hasReacted';
import { ReactionOption } from './ReactionOption';
import styles from './reactions.module.css';

interface ReactionPaletteProps {
  reactions: readonly Reaction[];
  canAddReactions: boolean;
  testId?: string;
  hasCloseButton?: boolean;
  onPick: (emoji: string, isMine: boolean) => void;
  /** Called when the user wants to choose from all emoji. */
  onMore: () => void;
  /**
   * Closes the palette and returns the focus to the text that the user was writing, or else to the button that opened
   * the palette.
   */
  onLeave: () => void;
}

/**
 * Returns the index of the button that gets the focus when a key is pressed. Null when the key doesn't move the focus.
 */
function targetOf(key: string, at: number, count: number): number | null {
  // Both directions wrap around. With 5 buttons, moving right from index 4 gives 5 % 5 = 0, and
  // moving left from index 0 gives (0 - 1 + 5) % 5 = 4. Adding count keeps the left operand from
  // being negative, because % in JavaScript keeps the sign.
  if (key === 'ArrowRight' || key === 'ArrowDown') return (at + 1) % count;
  if (key === 'ArrowLeft' || key === 'ArrowUp') return (at - 1 + count) % count;
  if (key === 'Home') return 0;
  // Null leaves keys such as Enter and Space to the browser, which clicks the focused button.
  return key === 'End' ? count - 1 : null;
}

export function ReactionPalette(props: ReactionPaletteProps) {
  const { reactions, canAddReactions, testId, hasCloseButton, onPick, onMore, onLeave } = props;
  // The selector builds a new object on each run, so the default comparison by reference would see
  // a change after every store update.
  const { userId, configured, icons, acceptsAny } = useSelector(
    ({ auth }: RootState) => ({
      userId: Number(auth.currentUserId),
      configured: auth.conf.reactionsConfig ?? [],
      icons: auth.conf.reactionIcons ?? {},
      acceptsAny: auth.conf.ReactionsAcceptAnyEmoji === true,
    }),
    shallowEqual,
  );
  const palette = useRef<HTMLDivElement>(null);
  // Key events only reach onKeyDown while the focus is inside the palette, so the arrow keys
  // depend on this first focus.
  useEffect(() => palette.current?.querySelector('button')?.focus(), []);

  const onKeyDown = (event: KeyboardEvent) => {
    // Otherwise, the message row and the panel would also react to the key.
    event.stopPropagation();
    // The default action is prevented so that Tab doesn't move the focus on from the place where
    // onLeave has just put it.
    if (event.key === 'Escape' || event.key === 'Tab') {
      event.preventDefault();
      onLeave();
      return;
    }
    // The buttons are read from the page at each key press, because their number depends on
    // permissions, configuration and the user's own reactions. This also includes the buttons for
    // more emoji and for closing, in the order in which they are shown.
    const buttons = [...(palette.current?.querySelectorAll('button') ?? [])];
    const at = buttons.indexOf(document.activeElement as HTMLButtonElement);
    const target = targetOf(event.key, at, buttons.length);
    if (target === null) return;
    event.preventDefault();
    buttons[target]?.focus();
  };

  return (
    <div
      ref={palette}
      role="toolbar"
      aria-label={translator.__('chat_add_reaction')}
      className={styles.palette}
      data-testid={testId && `${testId}-picker`}
      onKeyDown={onKeyDown}
    >
      {configured.map(({ key, label, icon_url }) => {
        // Without permission to add, only the user's own reactions stay visible, so that they can
        // still be removed.
        const isMine = hasReacted(reactions, key, userId);
        return (
          (canAddReactions || isMine) && (
            <ReactionOption
              key={key}
              emoji={key}
              label={label}
              iconUrl={icons[key] ?? icon_url}
              mine={isMine}
              testId={testId && `${testId}-choice`}
              onPick={() => onPick(key, isMine)}
            />
          )
        );
      })}
      {acceptsAny && canAddReactions && (
        <button
          type="button"
          tabIndex={-1}
          className={`${styles.option} ${styles.more}`}
          data-testid={testId && `${testId}-more`}
          onClick={onMore}
        >
          <Icon icon={Ellipsis} />
          <span className={styles.optionLabel}>{translator.__('chat_more_emoji')}</span>
        </button>
      )}
      {hasCloseButton && (
        <button type="button" tabIndex={-1} className={`${styles.option} ${styles.more}`} onClick={onLeave}>
          <Icon icon={X} />
          <span className={styles.optionLabel}>{translator.__('close_word')}</span>
        </button>
      )}
    </div>
  );
}
