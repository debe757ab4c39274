/*
 * Renders the body of the drawer for one focus item: its description, an error, a list of facts,
 * the reasons behind it and, at the bottom, what the user can do with it. It keeps no state of its
 * own. Clicks and typed text go to the parent through callbacks, and the view changes when new
 * props come back. A dismissal thus takes two steps: `onStartDismiss` asks the parent to set
 * `dismissing`, and the question that then replaces the buttons ends with `onConfirmDismiss` or
 * `onCancel`.
 */
import { Alert, Button } from '@mantine/core';
import { translator } from '../../foundation/text/translator';
import type { FocusItem } from '../homeSchemas';
import { focusSnoozePresets } from '../rules/todayPresets';
import { DetailRow, DrawerConfirmButtons, ReasonField } from './drawerPieces';
import styles from './drawers.module.css';

interface FocusDrawerBodyProps {
  row: FocusItem;
  dismissing: boolean;
  reason: string;
  online: boolean;
  busy: boolean;
  error: string | null;
  onReason: (reason: string) => void;
  onOpen: (path: string) => void;
  onSnooze: (hours: number) => void;
  onStartDismiss: () => void;
  onConfirmDismiss: () => void;
  onCancel: () => void;
}

/**
 * The list items hold plain text and no state, so it does no harm when a place gets another text
 * after an update.
 */
const entries = (texts: readonly string[]) =>
  // biome-ignore lint/suspicious/noArrayIndexKey: the texts can't be keys, because two of them may be equal
  texts.map((text, place) => <li key={place}>{text}</li>);

/**
 * Each section is left out when its list is empty, so that no heading stands alone. The schema
 * turns a missing list into an empty one, which is why `length` needs no null check here.
 */
function Reasons({ row: { factors, plan, evidence } }: { row: FocusItem }) {
  return (
    <>
      {factors.length > 0 && (
        <section className={styles.list}>
          <h4>{translator.__('home_why_first')}</h4>
          <ul>{entries(factors)}</ul>
        </section>
      )}
      {plan.length > 0 && (
        <section className={styles.list}>
          <h4>{translator.__('home_plan')}</h4>
          <ol>{entries(plan)}</ol>
        </section>
      )}
      {evidence.length > 0 && (
        <details className={styles.list}>
          <summary>{translator.__('home_evidence')}</summary>
          <ul>{entries(evidence)}</ul>
        </details>
      )}
    </>
  );
}

function Choices({ row, online, busy, onOpen, onSnooze, onStartDismiss }: FocusDrawerBodyProps) {
  // A constant of its own, because TypeScript would forget the null check of `row.action` inside
  // the click handler.
  const { action } = row;
  // Offline or during a request, dismissing and snoozing are blocked. The action button stays
  // usable, because it just hands a path to `onOpen`.
  const isHeld = !online || busy;
  return (
    <>
      {(action || row.can_dismiss) && (
        <div className={styles.buttons}>
          {action && <Button onClick={() => onOpen(action.path)}>{action.label}</Button>}
          {row.can_dismiss && (
            <Button variant="default" disabled={isHeld} onClick={onStartDismiss}>
              {translator.__('toast_dismiss')}
            </Button>
          )}
        </div>
      )}
      {row.can_snooze && (
        <div className={styles.snooze}>
          <p className={styles.muted}>{translator.__('home_snooze_hint')}</p>
          {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is only for form fields */}
          <div className={styles.buttons} role="group" aria-label={translator.__('home_snooze')}>
            {focusSnoozePresets.map(({ hours, labelKey }) => (
              <Button key={hours} size="xs" variant="default" disabled={isHeld} onClick={() => onSnooze(hours)}>
                {translator.__(labelKey)}
              </Button>
            ))}
          </div>
        </div>
      )}
    </>
  );
}

/**
 * The reason is optional for a dismissal, so an empty one does not block the confirm button; being
 * offline or busy does.
 */
export function FocusDrawerBody(props: FocusDrawerBodyProps) {
  const { row, dismissing, reason, online, busy, error, onReason, onConfirmDismiss, onCancel } = props;
  return (
    <div className={styles.body}>
      {row.description && <p>{row.description}</p>}
      {error && (
        <Alert color="red" role="alert">
          {error}
        </Alert>
      )}
      <dl className={styles.facts}>
        <DetailRow term={translator.__('home_due')} value={row.deadline} />
        <DetailRow term={translator.__('home_source')} value={row.source} />
        <DetailRow term={translator.__('home_stage')} value={row.current_stage} />
        <DetailRow term={translator.__('home_automation')} value={row.automation_note} />
        <DetailRow term={translator.__('home_next_step')} value={row.next_step} />
      </dl>
      <Reasons row={row} />
      {dismissing ? (
        <div className={styles.question}>
          <p>{translator.__('home_dismiss_question')}</p>
          <ReasonField required={false} value={reason} disabled={busy} onChange={onReason} />
          <DrawerConfirmButtons canConfirm={online} busy={busy} onConfirm={onConfirmDismiss} onCancel={onCancel} />
        </div>
      ) : (
        <Choices {...props} />
      )}
    </div>
  );
}
