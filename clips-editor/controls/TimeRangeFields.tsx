import { useRef } from 'react';
import { clamp } from '../../common/clamp';
import { translator } from '../../renderer/foundation/text/translator';
import styles from './controls.module.css';
import type { EditorOptionsModel } from './EditorOptionsModel';

interface TimeRangeFieldsProps {
  model: EditorOptionsModel;
  nameOf: (name: string) => string;
}

/** Fields for the times at which an annotation appears and disappears. */
export function TimeRangeFields({ model, nameOf }: TimeRangeFieldsProps) {
  const { timeStart, timeEnd, timeMax, onTimeRange, onTimeRangeCommit } = model;
  // Start and end before the user began to type. While the user types 12 as the end, the digit 1 can move the start
  // from 2 to 1. The digit 2 must then restore the start.
  const typedFrom = useRef<{ start: number; end: number } | null>(null);
  const change = (end: 'start' | 'end', text: string) => {
    const typed = Number(text);
    const time = Number.isFinite(typed) ? clamp(typed, 0, timeMax) : 0;
    typedFrom.current ??= { start: timeStart, end: timeEnd };
    if (end === 'start') onTimeRange(time, Math.max(time, typedFrom.current.end));
    else onTimeRange(Math.min(typedFrom.current.start, time), time);
  };
  const commit = () => {
    typedFrom.current = null;
    onTimeRangeCommit();
  };
  const field = (end: 'start' | 'end', value: number, label: string, name: string) => (
    <label className={styles.time}>
      <span>{translator.__(label)}</span>
      <input
        type="number"
        aria-label={nameOf(translator.__(name))}
        min={0}
        max={timeMax}
        step={0.1}
        value={Math.round(value * 10) / 10}
        onChange={(event) => change(end, event.target.value)}
        onPointerUp={commit}
        onBlur={commit}
      />
    </label>
  );
  return (
    // biome-ignore lint/a11y/useSemanticElements: a legend would break the row
    <div role="group" className={styles.choices} aria-label={nameOf(translator.__('clips_editor_visible'))}>
      {field('start', timeStart, 'clips_editor_from', 'clips_editor_visible_from')}
      {field('end', timeEnd, 'clips_editor_to', 'clips_editor_visible_to')}
    </div>
  );
}
