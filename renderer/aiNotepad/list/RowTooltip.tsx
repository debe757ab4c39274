import { Tooltip } from '@mantine/core';
import { type RefObject, useEffect, useEffectEvent, useState } from 'react';
import type { NotepadMeeting } from '../records/meetingRecords';
import type { ListSort } from './listViewStorage';
import { noteTitleOf, noteWhenText } from './MeetingRow';
import styles from './RecentMeetingsList.module.css';

interface RowTooltipProps {
  list: RefObject<HTMLElement | null>;
  noteOf: (id: string) => NotepadMeeting | undefined;
  sort: ListSort;
  /** Called when the pointer rests on a row, so that its note can be loaded before a click. */
  onRest: (id: string) => void;
}

const REST_MS = 150;
const SHOW_MS = 600;

/**
 * Shows details for which a row has no space. The whole list shares one tooltip, because a tooltip takes longer to
 * render than a row.
 */
export function RowTooltip({ list, noteOf, sort, onRest }: RowTooltipProps) {
  const [shownId, setShownId] = useState<string | null>(null);
  const tellRest = useEffectEvent(onRest);

  useEffect(() => {
    const element = list.current;
    if (!element) return undefined;
    let row: string | null = null;
    let timers: Array<ReturnType<typeof setTimeout>> = [];
    const leave = () => {
      for (const timer of timers) clearTimeout(timer);
      timers = [];
      setShownId(null);
    };
    const onMove = ({ target, movementX, movementY }: PointerEvent) => {
      // Only the row has moved, not the mouse pointer, so no tooltip appears.
      if (!movementX && !movementY) return;
      const id = (target as Element).closest('[data-note-row]')?.getAttribute('data-note-row') ?? null;
      if (id === row) return;
      row = id;
      leave();
      if (id === null) return;
      timers = [setTimeout(() => tellRest(id), REST_MS), setTimeout(() => setShownId(id), SHOW_MS)];
    };
    const onLeave = () => {
      row = null;
      leave();
    };
    const listeners = new AbortController();
    const options = { signal: listeners.signal, passive: true };
    element.addEventListener('pointermove', onMove, options);
    element.addEventListener('pointerleave', onLeave, options);
    for (const type of ['pointerdown', 'keydown', 'scroll', 'dragstart'])
      element.addEventListener(type, leave, options);
    return () => {
      listeners.abort();
      leave();
    };
  }, [list]);

  const note = shownId === null ? undefined : noteOf(shownId);
  const row = note && document.getElementById(`ai-note-row-${note.id}`);
  if (!note || !row || row.querySelector('input')) return null;
  return (
    <Tooltip
      opened
      target={`#${CSS.escape(row.id)}`}
      position="right"
      multiline
      maw={320}
      label={
        <>
          <strong className={styles.tipTitle}>{noteTitleOf(note)}</strong>
          {noteWhenText(note, sort)}
        </>
      }
    />
  );
}
