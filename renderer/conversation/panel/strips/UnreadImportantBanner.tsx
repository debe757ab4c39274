/*
 * Warns about unread important messages and offers to view them. The flag decides whether the
 * banner appears, while the count only shapes its wording.
 */
import { Star } from 'lucide-react';
import { translateFormat } from '../../../foundation/text/translateFormat';
import { translator } from '../../../foundation/text/translator';
import { Strip } from './Strip';

interface UnreadImportantBannerProps {
  hasImportantMessages: boolean;
  importantMessageCount?: number;
  onView: () => void;
}

/**
 * A count of 1 and a count of 3 get their own wordings. With 0, which is also the default for a
 * missing count, the text speaks of some messages without a number.
 */
function textFor(count: number): string {
  if (count === 1) return translator.__('chat_unread_important_one');
  return count > 1
    ? translateFormat('chat_unread_important_n', { count })
    : translator.__('chat_unread_important_some');
}

export function UnreadImportantBanner(props: UnreadImportantBannerProps) {
  const { hasImportantMessages, importantMessageCount = 0, onView } = props;
  if (!hasImportantMessages) return null;
  const action = { label: translator.__('view_word'), onClick: onView };
  return (
    <Strip icon={Star} look="danger" className="unread-important-banner" action={action}>
      {textFor(importantMessageCount)}
    </Strip>
  );
}
