/*
 * Lays an input surface over the video and shows the editing aids for the current selection on
 * top. What is shown follows from the layer's state, and pointer events go back to the layer
 * through its handlers. Changes made in the options reach the edit history as functions of the
 * current annotations, either as a separate undo step or as a live change. The surface is always
 * rendered, but the aids need an active layer and a measured size.
 */
import type { RefObject } from 'react';
import { translator } from '../../../renderer/foundation/text/translator';
import { FloatingOptions } from '../../controls/FloatingOptions';
import { InlineTextEditor } from '../../controls/InlineTextEditor';
import { MarqueeBox } from '../../draw/MarqueeBox';
import { SelectionHandles } from '../../draw/SelectionHandles';
import { SelectionOutline } from '../../draw/SelectionOutline';
import { annotationBounds } from '../../model/annotationBoxes';
import { optionKeysFor } from '../../model/options';
import type { EditHistoryActions } from '../../model/useEditHistory';
import { useUndoGroup } from '../../model/useUndoGroup';
import type { ClipSegment } from '../segments/clipSegments';
import styles from '../VideoEditor.module.css';
import type { Size, VideoAnnotationLayer } from './useVideoAnnotations';
import { annotationShapes, type VideoAnnotation } from './videoAnnotations';
import { videoOptionsModel } from './videoOptionsModel';

interface AnnotationControlsProps {
  layer: VideoAnnotationLayer;
  isActive: boolean;
  size: Size | null;
  segments: readonly ClipSegment[];
  steps: EditHistoryActions<VideoAnnotation[]>;
  finishRef: RefObject<(() => void) | null>;
}

/**
 * Annotations already use the pixels of the displayed video, so nothing has to be scaled here.
 */
const unscaled = { scaleX: 1, scaleY: 1, markScale: 1 };
/**
 * Returns a list, because the result for one annotation isn't limited to a single shape. Handles,
 * text field and options use the first one, and the group outline uses all of them.
 */
const shapesOf = (record: VideoAnnotation) => annotationShapes(record, 1, 1);

/** Handles drawing on the video. Shows the selection, the text field and the options. */
export function AnnotationControls(props: AnnotationControlsProps) {
  const { layer, isActive, size, segments, steps, finishRef } = props;
  const { single, selected, typed, marquee } = layer;
  const [shape] = single ? shapesOf(single) : [];
  const [field] = typed ? shapesOf(typed) : [];
  const stage = size && { ...size, ...unscaled };
  // Groups live changes into one undo step. The ID ties the group to the selected annotation, so
  // changes to another one don't join it.
  const run = useUndoGroup(steps.snapshot, single?.id ?? '');

  // A missing field counts as null, so setting it to null is no change.
  const hasValues = (record: VideoAnnotation, changes: Partial<VideoAnnotation>) =>
    Object.entries(changes).every(([field, value]) => (record[field as keyof VideoAnnotation] ?? null) === value);
  // Returns the same annotations if nothing changes. Otherwise, this would become an undo step.
  const changeOf = (id: string, changes: Partial<VideoAnnotation>) => (now: VideoAnnotation[]) =>
    now.some((record) => record.id === id && !hasValues(record, changes))
      ? now.map((record) => (record.id === id ? { ...record, ...changes } : record))
      : now;
  // The style of a new text belongs to the undo step that has added the text. If the text stays empty, this step is
  // dropped.
  const isNewText = typed?.content === '';
  // Returns null while the video has no measured size or the annotation has no shape, because
  // there would be nothing to anchor the options to.
  const optionsOf = (record: VideoAnnotation) => {
    const [one] = shapesOf(record);
    if (!size || !one) return null;
    // For a shape at x 100 and y 40 that is 50 wide and 80 high, the anchor gets the center 125,
    // the top 40 and the bottom 120.
    const { x, y, width, height } = annotationBounds(one);
    return (
      <FloatingOptions
        key={`options ${record.id}`}
        anchor={{ centerX: x + width / 2, top: y, bottom: y + height }}
        stageWidth={size.width}
        stageHeight={size.height}
        keys={[...optionKeysFor([one]), 'timeRange']}
        model={videoOptionsModel({
          record,
          style: layer.style,
          isHighlightTool: layer.tool === 'highlight',
          segments,
          changeStyle: layer.changeStyle,
          changeRecord(changes) {
            // Closes the group of live changes first, so this change doesn't become part of it.
            run.end();
            (isNewText ? steps.changeLive : steps.change)(changeOf(record.id, changes));
          },
          changeRecordLive(changes) {
            // Must come before the change, so the group starts from the state that an undo should
            // restore. A new text needs no group, because its changes belong to the step that
            // added it.
            if (!isNewText) run.goOn();
            steps.changeLive(changeOf(record.id, changes));
          },
          endRun: run.end,
        })}
        ariaLabel={translator.__('clips_editor_selection_options')}
      />
    );
  };

  // Handles are hidden during typing and drawing, and the options during a drag. The ID in the
  // keys gives each annotation its own text field and options, so no typed state carries over to
  // the next one.
  return (
    <>
      <div className={styles.surface} style={{ cursor: layer.cursor }} {...layer.handlers} />
      {isActive && stage && (
        <>
          {shape && !typed && !layer.isDrawing && (
            <SelectionHandles {...stage} annotation={shape} onHandleMouseDown={layer.dragHandle} />
          )}
          {selected.length > 1 && <SelectionOutline {...stage} annotations={selected.flatMap(shapesOf)} />}
          {marquee && <MarqueeBox {...unscaled} {...marquee} />}
          {typed && field?.kind === 'text' && (
            <InlineTextEditor
              key={`text ${typed.id}`}
              left={field.x}
              top={field.y}
              width={field.width}
              height={field.height}
              initial={field.text}
              color={field.color}
              fontSize={field.fontSize}
              fontFamily={field.fontFamily}
              fontStyle={field.fontStyle}
              fillColor={field.fillColor}
              fillOpacity={field.fillOpacity}
              borderColor={field.borderColor}
              borderWidth={field.borderWidth}
              onCommit={layer.commitText}
              onPause={layer.hearWords}
              finishRef={finishRef}
            />
          )}
          {single && !layer.isDragging && optionsOf(single)}
        </>
      )}
    </>
  );
}
