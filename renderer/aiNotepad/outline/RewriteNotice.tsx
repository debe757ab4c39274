/*
 * Renders a one-line notice about the outcome of a rewrite, with the action that suits it. The
 * `kind` picks the icon, the ARIA role and the button: a failure is an alert that can offer a
 * retry, and a conflict is a status message that can offer the history. The component keeps no
 * state, so the notice stays until the caller reacts to `onDismiss` and stops rendering it.
 */
import { CircleAlert, Info, X } from 'lucide-react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { offlineHint } from '../detail/offlineHint';
import styles from './sections.module.css';

interface RewriteNoticeProps {
  kind: 'conflict' | 'failed';
  /**
   * Shown instead of the translated text, but only for a failure. Null or an empty string falls
   * back to the translation.
   */
  message?: string | null;
  sectionName?: string | null;
  isOnline?: boolean;
  onOpenHistory?: () => void;
  onRetry?: () => void;
  onDismiss: () => void;
}

/** Says that a rewrite by the AI has failed, or wasn't applied because the user had typed meanwhile. */
export function RewriteNotice(props: RewriteNoticeProps) {
  const { kind, message, sectionName, isOnline = true, onOpenHistory, onRetry, onDismiss } = props;
  const isFailure = kind === 'failed';
  // Each kind needs two translations, because `_named` is added when the section's name is known.
  // For example, a conflict in a named section uses `ai_notepad_rewrite_conflict_named`.
  const key = `ai_notepad_rewrite_${kind}`;
  const told = sectionName ? translateFormat(`${key}_named`, { section: sectionName }) : translator.__(key);
  const dismiss = translator.__('ai_notepad_rewrite_notice_dismiss');
  return (
    <div role={isFailure ? 'alert' : 'status'} className={styles.notice} data-kind={kind}>
      <Icon icon={isFailure ? CircleAlert : Info} size={16} />
      <span className={styles.noticeText}>{(isFailure && message) || told}</span>
      {!isFailure && onOpenHistory && (
        <button type="button" className={controls.link} onClick={onOpenHistory}>
          {translator.__('ai_notepad_section_history')}
        </button>
      )}
      {isFailure && onRetry && (
        <button
          type="button"
          className={controls.link}
          disabled={!isOnline}
          title={offlineHint(isOnline)}
          onClick={onRetry}
        >
          {translator.__('ai_notepad_retry')}
        </button>
      )}
      <button type="button" className={controls.iconButton} title={dismiss} aria-label={dismiss} onClick={onDismiss}>
        <Icon icon={X} size={16} />
      </button>
    </div>
  );
}
