/*
 * Renders a row for each annotation, with one button that selects it and one that deletes it. The
 * playhead time changes constantly during playback, so the list turns it into a yes or no for each
 * row. Rows are memoized and render again only when this answer, the selection or the annotation
 * itself changes. For this, an unchanged annotation must remain the same object when others are
 * edited.
 */
import { Tooltip } from '@mantine/core';
import {
  ArrowRight,
  Circle,
  Eraser,
  EyeOff,
  Grid3x3,
  Highlighter,
  type LucideIcon,
  Minus,
  MoveHorizontal,
  Pencil,
  Square,
  Trash2,
  Type,
  ZoomIn,
} from 'lucide-react';
import { memo } from 'react';
import { Icon } from '../../../renderer/foundation/controls/Icon';
import { fillTemplate } from '../../../renderer/foundation/text/fillTemplate';
import { translator } from '../../../renderer/foundation/text/translator';
import styles from '../VideoEditor.module.css';
import { annotationLabel, isVisibleAt, type VideoAnnotation, type VideoAnnotationType } from './videoAnnotations';

export interface AnnotationListProps {
  records: readonly VideoAnnotation[];
  selectedIds: readonly string[];
  /**
   * Playhead position in seconds of the source video, on the same scale as the start and end of
   * the annotations.
   */
  currentTime: number;
  onSelect: (record: VideoAnnotation) => void;
  onDelete: (record: VideoAnnotation) => void;
}

/**
 * Partial, so a type without an entry is allowed. Its row shows the square.
 */
const icons: Partial<Record<VideoAnnotationType, LucideIcon>> = {
  rect: Square,
  circle: Circle,
  step: Circle,
  arrow: ArrowRight,
  line: Minus,
  doubleArrow: MoveHorizontal,
  text: Type,
  freehand: Pencil,
  highlight: Highlighter,
  blur: Grid3x3,
  erase: Eraser,
  magnifier: ZoomIn,
};

interface AnnotationRowProps {
  record: VideoAnnotation;
  isSelected: boolean;
  /**
   * Computed by the list. If the row received the time itself, `memo` would have no effect during
   * playback.
   */
  isShown: boolean;
  onSelect: (record: VideoAnnotation) => void;
  onDelete: (record: VideoAnnotation) => void;
}

const AnnotationRow = memo(({ record, isSelected, isShown, onSelect, onDelete }: AnnotationRowProps) => {
  // Also becomes part of the delete button's name, so that screen readers can tell the buttons of
  // different rows apart.
  const label = annotationLabel(record);
  // The tooltip works only while the annotation is hidden, and the title is set only while it is
  // visible, so the two hints don't appear together. `undefined` removes the `data-selected`
  // attribute, whereas `false` would be written out as text.
  return (
    <li className={styles.row} data-selected={isSelected || undefined}>
      <Tooltip label={translator.__('clips_editor_not_shown_tip')} disabled={isShown} position="right">
        <button type="button" aria-pressed={isSelected} onClick={() => onSelect(record)}>
          <Icon icon={icons[record.type] ?? Square} size={15} />
          <span className={styles.label} title={isShown ? label : undefined}>
            {label}
          </span>
          {!isShown && (
            <span className={styles.away} role="img" aria-label={translator.__('clips_editor_not_shown')}>
              <Icon icon={EyeOff} size={14} />
            </span>
          )}
        </button>
      </Tooltip>
      <button
        type="button"
        className={styles.delete}
        aria-label={fillTemplate('clips_editor_delete_annotation', { label })}
        title={fillTemplate('clips_editor_delete_annotation', { label })}
        onClick={() => onDelete(record)}
      >
        <Icon icon={Trash2} size={15} />
      </button>
    </li>
  );
});

/**
 * Lists all annotations, the newest first. `onSelect` and `onDelete` must stay the same functions. Otherwise, playback
 * redraws every row.
 */
export function AnnotationList({ records, selectedIds, currentTime, onSelect, onDelete }: AnnotationListProps) {
  // `toReversed` returns a copy, so the order of the annotations in the document doesn't change.
  // The ID as key lets a row keep its element when a newer annotation is placed above it.
  return (
    <section className={styles.annotations}>
      <h2>{translator.__('clips_editor_annotations')}</h2>
      {records.length === 0 && <p className={styles.help}>{translator.__('clips_editor_annotations_none')}</p>}
      <ul>
        {records.toReversed().map((record) => (
          <AnnotationRow
            key={record.id}
            record={record}
            isSelected={selectedIds.includes(record.id)}
            isShown={isVisibleAt(record, currentTime)}
            onSelect={onSelect}
            onDelete={onDelete}
          />
        ))}
      </ul>
    </section>
  );
}
