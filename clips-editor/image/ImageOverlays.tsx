/*
 * Places the handles, outlines, selection box, crop frame and text field over the canvas. What
 * appears depends on the tool, the number of selected annotations and whether text is being typed.
 * Positions are kept in image pixels and converted with `stageScale`, so the overlays follow the
 * zoom. Dragging the crop frame calls the document's `snapshot` once and then `changeLive` for
 * each movement.
 */
import type { RefObject } from 'react';
import { InlineTextEditor } from '../controls/InlineTextEditor';
import { MarqueeBox } from '../draw/MarqueeBox';
import { SelectionHandles, type StageScale, toDisplay } from '../draw/SelectionHandles';
import { SelectionOutline } from '../draw/SelectionOutline';
import type { Annotation } from '../model/annotation';
import { defaultStrokeWidth } from '../model/editorDefaults';
import { dragTools, type EditorTool } from '../model/toolBar';
import { CropOverlay } from './CropOverlay';
import type { Size } from './crop';
import { cropOf, type ImageDocument } from './useImageDocument';
import type { ImageGestures } from './useImageGestures';
import type { ImageLayout } from './useImageLayout';
import type { TextBoxControl } from './useTextBox';

interface ImageOverlaysProps {
  document: ImageDocument;
  /** In image pixels. */
  size: Size;
  layout: ImageLayout;
  stageScale: StageScale;
  tool: EditorTool;
  isCropping: boolean;
  /**
   * The first entry gets handles if it is the only one.
   */
  selected: readonly Annotation[];
  gestures: ImageGestures;
  typing: TextBoxControl;
  /**
   * Passed on to the text field, so that the editor can commit unfinished text before it saves or
   * copies.
   */
  finishRef: RefObject<(() => void) | null>;
}

/** Handles, outlines and the text field, which are shown on top of the image but not drawn into it. */
export function ImageOverlays(props: ImageOverlaysProps) {
  const { document, size, layout, stageScale, tool, isCropping, selected, gestures, typing, finishRef } = props;
  const { width, height } = layout.image;
  // Adds the displayed size of the image to the scales, as handles and outlines need both.
  const stage = { ...stageScale, width, height };
  const { textBox } = typing;
  const [first, ...others] = selected;
  // Handles belong to a single annotation, so they are hidden for a larger selection and while its
  // text is being edited. This can be true with nothing selected, which is why `first` is checked
  // again below.
  const hasHandles = (tool === 'select' || dragTools.has(tool)) && others.length === 0 && !textBox;
  // With the pen, a finished stroke gets an outline instead of handles. With the select tool, the
  // outline marks two or more annotations, since a single one has handles.
  const isOutlined = (tool === 'pen' && first) || (tool === 'select' && others.length > 0);
  // A frame that is still being drawn takes precedence over the one stored in the document.
  const cropRect = gestures.cropBox ?? cropOf(document.ops)?.rect;
  // The text box in display pixels. Its font size and border width are multiplied by `zoom`
  // instead, so typed text matches the size it has on the zoomed canvas.
  const field = textBox && toDisplay(textBox.box, stageScale);
  /** 1 when the image is displayed at 100%. */
  const zoom = stageScale.markScale * stageScale.scaleX;
  return (
    <>
      {first && hasHandles && (
        <SelectionHandles {...stage} annotation={first} onHandleMouseDown={gestures.dragHandle} />
      )}
      {isOutlined && <SelectionOutline {...stage} annotations={selected} />}
      {gestures.marquee && <MarqueeBox {...stageScale} {...gestures.marquee} />}
      {cropRect && (
        <CropOverlay
          {...stageScale}
          rect={cropRect}
          image={size}
          interactive={isCropping}
          onDragStart={document.snapshot}
          onChange={(rect) =>
            document.changeLive((now) => now.map((op) => (op.type === 'crop' ? { ...op, rect } : op)))
          }
        />
      )}
      {textBox && field && (
        <InlineTextEditor
          key={textBox.editingId ?? 'new'}
          left={field.x}
          top={field.y}
          width={field.width}
          height={field.height}
          initial={textBox.initial}
          color={textBox.color}
          fontSize={textBox.fontSize * zoom}
          fontFamily={textBox.fontFamily}
          fontStyle={textBox.fontStyle}
          fillColor={textBox.fillColor}
          fillOpacity={textBox.fillOpacity}
          borderColor={textBox.borderColor}
          borderWidth={(textBox.borderWidth ?? defaultStrokeWidth) * zoom}
          onCommit={typing.commit}
          onPause={typing.hearWords}
          finishRef={finishRef}
        />
      )}
    </>
  );
}
