/*
 * Maps a note's raw status string to one of five kinds and draws a small chip for the kinds that
 * call for one. Callers convert the status with `noteStatusChipKind` first, because
 * `NoteStatusChip` takes a kind and not the raw string.
 */
import { Circle, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import styles from './NoteStatusChip.module.css';

export type NoteStatusKind = 'recording' | 'saving' | 'writing' | 'ready' | 'attention';

/**
 * Several statuses share a kind: `failed` and `canceled` both become `attention`. A status that
 * isn't listed has no entry, so `noteStatusChipKind` returns null for it and no chip is drawn.
 */
const kinds = new Map<string | null | undefined, NoteStatusKind>([
  ['detecting', 'recording'],
  ['capturing', 'recording'],
  ['saving', 'saving'],
  ['processing', 'writing'],
  ['completed', 'ready'],
  ['failed', 'attention'],
  ['canceled', 'attention'],
]);

/** Null for a typed note, which has no status. */
export const noteStatusChipKind = (status: string | null | undefined): NoteStatusKind | null =>
  kinds.get(status) ?? null;

/** False for finished notes: most notes need no chip. */
export const showsStatusChip = (kind: NoteStatusKind | null | undefined): kind is NoteStatusKind =>
  kind != null && kind !== 'ready';

/**
 * `label` is a translation key, which is translated only when the chip is drawn. The record type
 * requires an entry for `ready` too.
 */
const faces: Record<NoteStatusKind, { label: string; mark: ReactNode }> = {
  recording: { label: 'ai_notepad_status_recording', mark: <Icon icon={Circle} size={8} fill="currentColor" /> },
  saving: { label: 'ai_notepad_status_saving', mark: <Spinner size={10} /> },
  writing: { label: 'ai_notepad_status_writing', mark: <Spinner size={10} /> },
  ready: { label: 'ai_notepad_status_ready', mark: null },
  attention: { label: 'ai_notepad_status_attention', mark: <Icon icon={TriangleAlert} size={12} /> },
};

export function NoteStatusChip({ status }: { status: NoteStatusKind | null }) {
  // Also narrows `status` to a kind, so that the lookup in `faces` can't be made with null.
  if (!showsStatusChip(status)) return null;
  const { label, mark } = faces[status];
  return (
    <span className={styles.chip} data-status={status}>
      {mark}
      {translator.__(label)}
    </span>
  );
}
