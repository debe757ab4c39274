/*
 * Draws the list of requirements for taking notes, one row for each check, and leaves every
 * decision and action to its caller. The rows come ready-made with translated texts, and clicks go
 * back through `onAction` and `onCheckAgain`, so the view keeps no state. When it is compact and
 * ready, one sentence replaces the whole list. A blocked reason is shown below either form.
 */
import { Button, Progress } from '@mantine/core';
import { CircleAlert, CircleCheck } from 'lucide-react';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { onSingleClick } from '../../../foundation/controls/onSingleClick';
import { Spinner } from '../../../foundation/controls/Spinner';
import { translator } from '../../../foundation/text/translator';
import styles from './ReadyToTakeNotes.module.css';
import type { ReadinessActionKind, ReadinessRow } from './readinessChecks';

interface ReadyToTakeNotesViewProps {
  checks: readonly ReadinessRow[];
  /**
   * Not derived from `checks` here, so the caller must compute both from the same rows. Otherwise,
   * the badge could contradict the list.
   */
  ready: boolean;
  /** True inside the welcome card. */
  compact: boolean;
  /** Why the user can't record meetings. Null when recording is possible. */
  blockedReason: string | null;
  onAction: (kind: ReadinessActionKind) => void;
  onCheckAgain: () => void;
}

function readinessToneIcon(tone: ReadinessRow['tone']) {
  if (tone === 'working') return <Spinner size={16} />;
  // The tone is also the name of a class in the CSS module, so a renamed tone needs a renamed
  // class.
  return <Icon icon={tone === 'ready' ? CircleCheck : CircleAlert} className={styles[tone]} />;
}

/**
 * A progress of 0 still draws an empty bar, because only null leaves it out. A row whose `action`
 * is null has no button.
 */
function Row({ check, onAction }: { check: ReadinessRow } & Pick<ReadyToTakeNotesViewProps, 'onAction'>) {
  const { tone, label, detail, progress, action } = check;
  return (
    <li>
      <span className={styles.mark}>{readinessToneIcon(tone)}</span>
      <div className={styles.texts}>
        <strong>{label}</strong>
        <span role="status">{detail}</span>
        {progress !== null && <Progress value={progress} size="xs" aria-label={label} />}
      </div>
      {action && (
        <Button size="xs" variant="default" onClick={onSingleClick(() => onAction(action.kind))}>
          {action.label}
        </Button>
      )}
    </li>
  );
}

export function ReadyToTakeNotesView(props: ReadyToTakeNotesViewProps) {
  const { checks, ready, compact, blockedReason, onAction, onCheckAgain } = props;
  const say = (key: string) => translator.__(key);
  // Only a missing screen permission brings up the hint about reopening the app. A missing
  // microphone permission or model doesn't.
  const needsReopening = checks.some(({ key, tone }) => key === 'screen' && tone === 'needs');
  return (
    <section className={compact ? styles.compact : styles.panel} aria-label={say('ai_notepad_ready_title')}>
      <header>
        <h3>{say('ai_notepad_ready_title')}</h3>
        {ready && <span className={styles.badge}>{say('ai_notepad_ready_all_set')}</span>}
        <button type="button" className={controls.link} onClick={onCheckAgain}>
          {say('ai_notepad_ready_check_again')}
        </button>
      </header>
      {compact && ready ? (
        <p>{say('ai_notepad_ready_all_set_body')}</p>
      ) : (
        <>
          {!compact && <p>{say('ai_notepad_ready_intro')}</p>}
          <ul>
            {checks.map((check) => (
              <Row key={check.key} check={check} onAction={onAction} />
            ))}
          </ul>
          {needsReopening && <p>{say('ai_notepad_ready_reopen_hint')}</p>}
        </>
      )}
      {blockedReason && <p className={styles.blocked}>{blockedReason}</p>}
    </section>
  );
}
