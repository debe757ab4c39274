/*
 * Lists action items, each with a checkbox to finish it and, where possible, a button to open its
 * meeting. A click on a checkbox first records the place of the row and then calls `onDone`. The
 * parent reports the running request through `busy`, and once that is over, an effect uses the
 * recorded place to repair the keyboard focus.
 */
import { Button, Checkbox } from '@mantine/core';
import { useEffect, useRef } from 'react';
import type { NotepadActionItem } from '../../aiNotepad/records/actionItemRecords';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import { joinParts } from '../rules/todayLabels';
import { RowLead } from './RowLead';
import styles from './rows.module.css';
import { TodayCard } from './TodayCard';

interface PickUpCardProps {
  items: readonly NotepadActionItem[];
  online: boolean;
  busy: boolean;
  onDone: (item: NotepadActionItem) => void;
  onOpenMeeting: (id: Id) => void;
}

/**
 * The button needs a meeting id and is hidden only if `can_open` is exactly `false`, so a missing
 * flag still shows it. Unlike the checkbox, it also works while offline or busy.
 */
function PickUpRow({
  item,
  online,
  busy,
  onDone,
  onOpenMeeting,
}: Omit<PickUpCardProps, 'items'> & { item: NotepadActionItem }) {
  const { meeting, due_label: due } = item;
  // The same text names the checkbox for screen readers, so it falls back to an empty string and
  // is never undefined.
  const text = item.title || item.text || '';
  const from = meeting?.title && translateFormat('home_pick_up_from', { meeting: meeting.title });
  return (
    <div className={styles.row}>
      <div className={styles.words}>
        <RowLead icon="list-check" />
        {/* The checkbox never looks checked, because the row disappears when the server has confirmed that the item is done. */}
        <Checkbox
          className={styles.tick}
          aria-label={translateFormat('home_pick_up_done', { item: text })}
          disabled={!online || busy}
          checked={false}
          onChange={() => onDone(item)}
        />
        <div className={styles.text}>
          <span className={styles.title}>{text}</span>
          <p className={styles.note}>{joinParts([from, meeting?.date_label, due])}</p>
        </div>
      </div>
      {meeting?.id && meeting.can_open !== false && (
        <div className={styles.buttons}>
          <Button size="xs" variant="default" onClick={() => onOpenMeeting(meeting.id)}>
            {translator.__('home_pick_up_open')}
          </Button>
        </div>
      )}
    </div>
  );
}

/**
 * Keeps the keyboard focus in the list. The clicked checkbox is disabled and then removed, so the next one gets the
 * focus.
 */
function useTickFocus(busy: boolean) {
  const list = useRef<HTMLDivElement>(null);
  // The place of the clicked row, or -1 if there is nothing to repair. A ref is enough, because a
  // change to it must not draw the list again.
  const ticked = useRef(-1);
  // Has no dependency list on purpose: it has to look again after every render, as the row can
  // leave in a later one.
  useEffect(() => {
    // While the request runs, the checkboxes are disabled and cannot take the focus, so the place
    // is kept for later.
    if (ticked.current < 0 || busy) return;
    const boxes = [...(list.current?.querySelectorAll<HTMLElement>('input') ?? [])];
    // With three rows and a click on place 1, the former third row is now at place 1 and gets the
    // focus. After a click on place 2, nothing is left there, so the new last row gets it. If the
    // row has stayed, its own checkbox is found again.
    const next = boxes[ticked.current] ?? boxes.at(-1);
    ticked.current = -1;
    // The focus is on the body when the focused element was lost. If the user has moved on to
    // another control, it stays there.
    if (document.activeElement === document.body) next?.focus({ preventScroll: true });
  });
  const onTick = (place: number) => {
    ticked.current = place;
  };
  return { list, onTick };
}

/** Open action items from recent meetings. */
export function PickUpCard({ items, onDone, ...common }: PickUpCardProps) {
  // Must come before the early return, because React needs the same hooks in every render.
  const { list, onTick } = useTickFocus(common.busy);
  if (items.length === 0) return null;
  return (
    <TodayCard title={translator.__('home_pick_up')}>
      <div ref={list}>
        {items.map((item, place) => (
          <PickUpRow
            key={item.id}
            {...common}
            item={item}
            onDone={() => {
              // The place has to be recorded first, so that it is known by the time `onDone` leads
              // to a new render.
              onTick(place);
              onDone(item);
            }}
          />
        ))}
      </div>
    </TodayCard>
  );
}
