/*
 * Draws the small status icon of a message. The delivery state selects one entry of a table, which
 * supplies the icon, an optional CSS class and a text key. The translated text serves both as the
 * tooltip and as the name that screen readers announce.
 */
import { Check, CheckCheck, Clock, type LucideIcon } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';

export type DeliveryState = 'sending' | 'failed' | 'sent' | 'delivered' | 'seen';

/**
 * `sending` and `failed` share an icon and a class, so only their texts differ.
 */
const glyphs: Record<DeliveryState, { textKey: string; icon: LucideIcon; className?: string }> = {
  sending: { textKey: 'sending', icon: Clock, className: 'clock' },
  failed: { textKey: 'send_failed', icon: Clock, className: 'clock' },
  sent: { textKey: 'sent', icon: Check },
  delivered: { textKey: 'delivered_word', icon: CheckCheck, className: 'msg-delivered-check' },
  seen: { textKey: 'seen_word', icon: CheckCheck, className: 'msg-seen-check' },
};

export function DeliveryGlyph({ state }: { state: DeliveryState }) {
  const { textKey, icon, className } = glyphs[state];
  const text = translator.__(textKey);
  return (
    <span role="img" aria-label={text} title={text} style={{ lineHeight: 0 }}>
      <Icon icon={icon} size={14} className={className} />
    </span>
  );
}
