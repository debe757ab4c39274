/*
 * Shows a panel that offers action items as tasks, in two steps. At first the user can review or
 * dismiss the offer. The review shows a checkbox for each item, all ticked at the start, and only
 * its Send button calls `onSend`. Cancel goes back to the first step and forgets the ticks. The
 * panel doesn't remove items itself: it disappears when the parent passes an empty list.
 */
import { Button, Checkbox } from '@mantine/core';
import { useState } from 'react';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { NotepadActionItem } from '../records/actionItemRecords';
import styles from './ActionItems.module.css';

interface TaskOfferPanelProps {
  items: readonly NotepadActionItem[];
  /** Called with the IDs of the ticked items, and with the IDs of all offered items. */
  onSend: (itemIds: string[], offeredIds: string[]) => Promise<boolean>;
  onDismiss: (offeredIds: string[]) => Promise<boolean>;
}

/** Offers to turn action items into tasks. Nothing is sent before the user has reviewed them. */
export function TaskOfferPanel({ items, onSend, onDismiss }: TaskOfferPanelProps) {
  /** IDs of the ticked items. Null until the user starts to review the offered items. */
  const [ticked, setTicked] = useState<ReadonlySet<string> | null>(null);
  // Disables the buttons and checkboxes while a request runs, so that the choice can't change
  // under it.
  const [isBusy, setBusy] = useState(false);
  // Must come after the hooks, because the list can become empty between two renders.
  if (!items.length) return null;
  const offered = items.map(({ id }) => id);
  // Ignores the result of `work`, so after a failure the panel stays as it was and the user can
  // try again. The `finally` block enables the controls even if `work` throws.
  async function run(work: () => Promise<boolean>): Promise<void> {
    setBusy(true);
    try {
      await work();
    } finally {
      setBusy(false);
    }
  }
  // Builds a new set, because React wouldn't render again for the same set object. With '1' and
  // '2' ticked, unticking '2' leaves a set with '1'.
  function tick(id: string, isOn: boolean): void {
    const others = [...(ticked ?? [])].filter((known) => known !== id);
    setTicked(new Set(isOn ? [...others, id] : others));
  }
  // Starts from the offered IDs, so a ticked item that has since left the offer isn't sent. With
  // '2' and '3' ticked and '1' and '2' offered, the result is ['2']. An item that joins during the
  // review starts unticked.
  const chosen = offered.filter((id) => ticked?.has(id));
  return (
    <section className={styles.offer} aria-label={translator.__('ai_notepad_task_offer_label')}>
      <strong>
        {items.length === 1
          ? translator.__('ai_notepad_task_offer_one')
          : translateFormat('ai_notepad_task_offer_many', { count: items.length })}
      </strong>
      <small>{translator.__('ai_notepad_task_offer_hint')}</small>
      {ticked ? (
        <>
          {items.map(({ id, title, text, assignee, due_label: due }) => (
            <Checkbox
              key={id}
              size="xs"
              label={<span dir="auto">{title || text}</span>}
              description={[assignee?.name?.trim(), due].filter(Boolean).join(' · ') || undefined}
              checked={ticked.has(id)}
              disabled={isBusy}
              onChange={({ currentTarget }) => tick(id, currentTarget.checked)}
            />
          ))}
          <small>{translator.__('ai_notepad_task_offer_unticked_hint')}</small>
          <span className={styles.answers}>
            <Button
              size="xs"
              disabled={!chosen.length || isBusy}
              onClick={onSingleClick(() => void run(() => onSend(chosen, offered)))}
            >
              {translator.__('ai_notepad_task_offer_send')}
            </Button>
            <Button size="xs" variant="default" disabled={isBusy} onClick={() => setTicked(null)}>
              {translator.__('ai_notepad_cancel')}
            </Button>
          </span>
        </>
      ) : (
        <span className={styles.answers}>
          <Button size="xs" disabled={isBusy} onClick={() => setTicked(new Set(offered))}>
            {translator.__('ai_notepad_task_offer_review')}
          </Button>
          <Button
            size="xs"
            variant="default"
            disabled={isBusy}
            onClick={onSingleClick(() => void run(() => onDismiss(offered)))}
          >
            {translator.__('ai_notepad_task_offer_dismiss')}
          </Button>
        </span>
      )}
    </section>
  );
}
