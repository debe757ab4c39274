/*
 * Draws the warning strip with one button to ask privately and one to dismiss it. It keeps no
 * state: the verb selects the warning text, and both clicks go straight to the callbacks of the
 * parent, which decides when the strip disappears.
 */
import { Eye, Sparkles, X } from 'lucide-react';
import strips from '../../composer/strips/ComposerStrips.module.css';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { PrivateAsk } from './detectPrivateAsk';

interface AskAiPrivateNudgeStripProps extends Pick<PrivateAsk, 'verb'> {
  onAsk: () => void;
  onDismiss: () => void;
}

export function AskAiPrivateNudgeStrip({ verb, onAsk, onDismiss }: AskAiPrivateNudgeStripProps) {
  // Only the warning depends on the verb; both buttons read the same for a summary and for
  // catching up.
  const warning = verb === 'catch_up' ? 'ask_ai_private_nudge_catch_up' : 'ask_ai_private_nudge_summary';
  // The dismiss button contains just an icon, so this text serves both as its tooltip and as its
  // name for screen readers.
  const dismiss = translator.__('ask_ai_private_nudge_dismiss');
  return (
    <div className={strips.strip} role="status" data-testid="private-nudge">
      <Icon icon={Eye} size={16} />
      <span className={strips.text}>{translator.__(warning)}</span>
      <button type="button" className={controls.link} data-testid="private-nudge-ask" onClick={onAsk}>
        <Icon icon={Sparkles} size={14} />
        {translator.__('ask_ai_private_nudge_ask')}
      </button>
      <button
        type="button"
        className={controls.iconButton}
        title={dismiss}
        aria-label={dismiss}
        data-testid="private-nudge-dismiss"
        onClick={onDismiss}
      >
        <Icon icon={X} size={16} />
      </button>
    </div>
  );
}
