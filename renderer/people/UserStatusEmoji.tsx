import { statusAriaLabel } from './status/statusLabels';

interface UserStatusEmojiProps {
  emoji: string | null | undefined;
  text?: string | null;
  className?: string;
  testId?: string;
}

/** The emoji of a person's status; its words are read aloud and shown to the pointer. */
export function UserStatusEmoji({ emoji, text, className, testId }: UserStatusEmojiProps) {
  if (!emoji) return null;
  return (
    <span
      role="img"
      className={className}
      data-testid={testId}
      aria-label={statusAriaLabel({ emoji, text })}
      title={text || undefined}
    >
      {emoji}
    </span>
  );
}
