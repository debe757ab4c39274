import { useEffect, useRef } from 'react';
import type { TranscriptFocus } from '../state/detailState';
import { findFocusSegment } from './findFocusSegment';
import type { SpeakerTurn, TranscriptLine } from './speakerTurns';

/** ID of the element that scrolls the transcript. */
export const TRANSCRIPT_AREA_ID = 'ai-section-transcript';
const MARKED_MS = 2000;

interface TranscriptFocusOptions {
  /** Null while the transcript is loading or a search could hide the requested line. */
  lines: readonly TranscriptLine[] | null;
  turns: readonly SpeakerTurn[] | null;
  focus: TranscriptFocus | null | undefined;
  onFocusDone?: () => void;
}

/** Scrolls to the transcript line that another view has requested, and highlights this line for a moment. */
export function useTranscriptFocus({ lines, turns, focus, onFocusDone }: TranscriptFocusOptions): void {
  const endMark = useRef<() => void>(undefined);
  useEffect(() => () => endMark.current?.(), []);

  useEffect(() => {
    if (!focus || !lines) return;
    const area = document.getElementById(TRANSCRIPT_AREA_ID);
    const found = findFocusSegment(lines, focus);
    const rowId = found && (turns?.find(({ memberIds }) => memberIds.includes(found.id))?.id ?? found.id);
    const row = rowId && area?.querySelector<HTMLElement>(`[data-segment-id="${CSS.escape(rowId)}"]`);
    if (!row) area?.scrollIntoView({ block: 'start' });
    else {
      endMark.current?.();
      row.scrollIntoView({ block: 'center' });
      row.dataset.found = 'true';
      if (!row.hasAttribute('tabindex')) row.tabIndex = -1;
      row.focus({ preventScroll: true });
      const timer = setTimeout(() => endMark.current?.(), MARKED_MS);
      endMark.current = () => {
        clearTimeout(timer);
        delete row.dataset.found;
      };
    }
    onFocusDone?.();
  }, [focus, lines, turns, onFocusDone]);
}
