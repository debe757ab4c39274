/*
 * Draws one choice of the palette as a toggle button, with a picture or glyph and an optional
 * visible label. The button is outside the Tab order because ReactionPalette moves the focus with
 * the arrow keys. An empty label falls back to the emoji for the title and the accessible name, so
 * the icon itself can stay hidden from screen readers.
 */
import { ReactionIcon } from './ReactionIcon';
import styles from './reactions.module.css';

interface ReactionOptionProps {
  emoji: string;
  label?: string;
  iconUrl?: string | null;
  /** True when the user has already given this reaction. A click then removes it. */
  mine: boolean;
  onPick: () => void;
  testId?: string;
}

export function ReactionOption({ emoji, label, iconUrl, mine, onPick, testId }: ReactionOptionProps) {
  return (
    <button
      type="button"
      tabIndex={-1}
      className={styles.option}
      title={label || emoji}
      aria-label={label || emoji}
      aria-pressed={mine}
      data-testid={testId}
      onClick={onPick}
    >
      <ReactionIcon emoji={emoji} iconUrl={iconUrl} />
      {label && <span className={styles.optionLabel}>{label}</span>}
    </button>
  );
}
