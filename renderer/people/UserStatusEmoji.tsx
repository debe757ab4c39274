import { statusAriaLabel } from './status/statusLabels';

interface UserStatusEmojiProps {
  emoji: string | null | undefined;
  text?: string | null;
  className?: string;
  testId?: string;
}

/** Shows the emoji of a person's status. The text of the status is its tooltip and screen reader label. */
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
