/*
 * Draws the strip that offers a summary of unread messages. It passes both clicks on and doesn't
 * hide itself.
 */
import { Sparkles } from 'lucide-react';
import { fillTemplate } from '../../../foundation/text/fillTemplate';
import { translator } from '../../../foundation/text/translator';
import { Strip } from '../../panel/strips/Strip';

interface UnreadDigestNoticeProps {
  /**
   * Just fills the text. Whether the number is high enough for an offer is decided in
   * `UnreadDigestNoticeContainer`.
   */
  count: number;
  onCatchUp: () => void;
  onDismiss: () => void;
}

export function UnreadDigestNotice({ count, onCatchUp, onDismiss }: UnreadDigestNoticeProps) {
  return (
    <Strip
      icon={Sparkles}
      look="raised"
      role="status"
      data-testid="unread-digest"
      action={{ label: translator.__('ask_ai_digest_catch_up'), onClick: onCatchUp, testId: 'unread-digest-catch-up' }}
      onClose={onDismiss}
      closeLabel={translator.__('ask_ai_digest_dismiss')}
    >
      {fillTemplate('ask_ai_digest_unread_notice', { count })}
    </Strip>
  );
}
