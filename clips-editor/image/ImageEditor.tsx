/*
 * Connects the image document with the canvas, toolbar, gestures, text field and save actions.
 * Pen, gestures and typing change the document's operations, and after each render a layout effect
 * draws the resulting scene to the canvas. Saving, copying, exporting and applying a crop use
 * `renderImage`, which redraws that last scene and cuts out the crop. Text that is still being
 * typed isn't in the scene, so `withTypedText` commits it before saving, copying, exporting, undo
 * and redo.
 */
import {
  type CSSProperties,
  type RefObject,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import type { CapturedImage, ImageFormat } from '../../common/captureRecords';
import { translator } from '../../renderer/foundation/text/translator';
import { useStableActions } from '../../renderer/foundation/useStableActions';
import { drawScene, type ImageScene } from '../draw/drawScene';
import { editorLog } from '../editorLog';
import type { Point } from '../model/annotation';
import { displayWidth, isTall, markScaleOf } from '../model/geometry';
import type { EditorTool } from '../model/toolBar';
import type { EditorCommandsRef } from '../useEditorCommands';
import { usePixelRatio } from '../usePixelRatio';
import { buildSidecar } from './buildSidecar';
import { CropBar } from './CropBar';
import { cropSourceRect } from './crop';
import { canvasToDataUrl, cropCanvas } from './exportPicture';
import styles from './ImageEditor.module.css';
import { ImageOverlays } from './ImageOverlays';
import { ImageToolBar } from './ImageToolBar';
import { SelectionOptions } from './SelectionOptions';
import { useDrawingSettings } from './useDrawingSettings';
import { type SaveImage, useImageActions } from './useImageActions';
import { annotationsOf, cropOf, type ImageDraft, toAnnotationOp, useImageDocument } from './useImageDocument';
import { useImageGestures } from './useImageGestures';
import { useImageKeys } from './useImageKeys';
import { useImageLayout } from './useImageLayout';
import { LOG_TAG, usePenStroke } from './usePenStroke';
import { useTextBox } from './useTextBox';
import { useUnsavedEdits } from './useUnsavedEdits';

/** Returns the finished image as a PNG data URL. Null when the image hasn't loaded. */
export type ExportRef = RefObject<(() => Promise<string> | null) | null>;

interface ImageEditorProps {
  image: CapturedImage;
  saveFormat: ImageFormat;
  filenameTemplate: string;
  cloudLinked?: boolean;
  onDirtyChange: (isDirty: boolean) => void;
  draft?: ImageDraft | undefined;
  onDraft: (draft: ImageDraft) => void;
  onCopyImage: (dataUrl: string) => Promise<unknown>;
  onSaveImage: SaveImage;
  /**
   * Without this callback, the copy-link button and the 'save-to-recorder' command don't exist.
   */
  onSaveImageToRecorder?: SaveImage | undefined;
  onSendImageToChat?: SaveImage | undefined;
  commandsRef: EditorCommandsRef;
  exportRef: ExportRef;
}

export function ImageEditor(props: ImageEditorProps) {
  const { image, saveFormat, cloudLinked = false, onSaveImage, onSaveImageToRecorder, onSendImageToChat } = props;
  const canvas = useRef<HTMLCanvasElement>(null);
  const stage = useRef<HTMLDivElement>(null);
  // Handed to the text field as `finishRef`. `withTypedText` calls it to commit the text being
  // typed, and does nothing while it is null.
  const finishTyping = useRef<(() => void) | null>(null);
  const document = useImageDocument(image, props.draft);
  const { ops, base } = document;
  // Follows the base picture, which gets smaller when a crop is applied. Until the base has
  // loaded, the size of the capture stands in.
  const size = { width: base?.width ?? image.width, height: base?.height ?? image.height };
  const [tool, setTool] = useState<EditorTool>('arrow');
  const [selection, select] = useState<string[]>([]);
  const [settings, changeSettings] = useDrawingSettings();
  const layout = useImageLayout(canvas, stage);
  const pixelRatio = usePixelRatio();
  const ownWidth = displayWidth(size.width, image.scaleFactor ?? pixelRatio);
  /**
   * Image pixels per display pixel: `markScale` is the ratio for the sizes of annotations, and `viewScale` the ratio at
   * the current zoom.
   */
  const markScale = markScaleOf({ ...size, scaleFactor: image.scaleFactor }, pixelRatio);
  // An image 2000 pixels wide that is shown 1000 wide gives 2. Before the layout has been
  // measured, `markScale` serves as an estimate.
  const viewScale = layout ? size.width / layout.image.width : markScale;
  const annotations = annotationsOf(ops);
  // Goes through the annotations rather than the ids, so an id whose annotation is gone, for
  // example after an undo, has no effect.
  const selected = annotations.filter(({ id }) => selection.includes(id));
  const crop = cropOf(ops);

  // Converts a mouse position to image pixels. With the canvas's left edge at 100 and an image of
  // 1600 pixels shown 800 wide, `clientX` 300 becomes (300 - 100) * 1600 / 800 = 400. The canvas
  // is measured at each call, so scrolling and zooming are taken into account.
  const toImagePoint = ({ clientX, clientY }: { clientX: number; clientY: number }): Point | null => {
    const shown = canvas.current?.getBoundingClientRect();
    // A canvas without a size would lead to a division by zero, so callers get null and must
    // handle it.
    if (!shown || shown.width === 0 || shown.height === 0) {
      const sizes = { width: shown?.width, height: shown?.height };
      editorLog.info(LOG_TAG, '[stroke] clientToCanvasPoint: zero-size rect', sizes);
      return null;
    }
    return {
      x: ((clientX - shown.left) * size.width) / shown.width,
      y: ((clientY - shown.top) * size.height) / shown.height,
    };
  };

  const typing = useTextBox(document, settings, markScale, select);
  const { textBox, typedOps } = typing;
  // Needs `typedOps` as well as the document, so `useTextBox` has to run first.
  useUnsavedEdits({ document, typedOps, onDirtyChange: props.onDirtyChange, onDraft: props.onDraft });
  const pen = usePenStroke({
    isActive: tool === 'pen',
    isReady: base !== null,
    style: { color: settings.strokeColor, strokeWidth: settings.strokeWidth },
    toImagePoint,
    onStart: () => select([]),
    onStroke(stroke) {
      // A stroke enters the document when it is finished. Until then it exists only as `pen.live`,
      // which the drawing effect adds to the scene.
      document.change((now) => [...now, toAnnotationOp(stroke)]);
      select([stroke.id]);
    },
  });
  const gestures = useImageGestures({
    document,
    size,
    tool,
    settings,
    changeSettings,
    selection,
    select,
    markScale,
    viewScale,
    toImagePoint,
    openNewText: typing.openNew,
    openText: typing.openExisting,
  });
  // True once the document holds a crop. While the user is still drawing the first frame,
  // `gestures.cropBox` is set and the toolbar stays.
  const isCropping = tool === 'crop' && !gestures.cropBox && crop !== undefined;

  // The scene on the canvas. `drawScene` compares the next one with it, and `renderImage` draws it
  // again in full.
  const lastScene = useRef<ImageScene | null>(null);
  // Has no dependency list, so it runs after every render and before the browser paints. The
  // canvas thus never shows a state older than the overlays on top of it.
  useLayoutEffect(() => {
    if (!canvas.current || !base) return;
    const live = [pen.live, gestures.preview].filter((one) => one !== null);
    // Leaves out the annotation whose text is being edited, because the text field shows it and it
    // would otherwise appear twice. Unfinished strokes and shapes come last, on top of the others.
    const shown = annotations.filter(({ id }) => id !== textBox?.editingId).concat(live);
    const scene = { image: base.source, ...size, scale: markScale, annotations: shown };
    drawScene(canvas.current, scene, lastScene.current);
    lastScene.current = scene;
  });

  // Null until a first scene has been drawn, which requires the base picture. Reads the scene from
  // the ref, so a change to the document is included only after its render has finished.
  const renderImage = () => {
    if (!canvas.current || !lastScene.current) return null;
    // Redraws the whole image before it is saved, copied or cropped. Areas that were redrawn one by one can have
    // slightly different edges.
    drawScene(canvas.current, lastScene.current, null);
    // Without a crop, the rectangle covers the whole image.
    return cropCanvas(canvas.current, crop ? cropSourceRect(crop.rect, size) : { x: 0, y: 0, ...size });
  };
  const work = useImageActions({
    saveFormat,
    renderImage,
    // Null as long as there is no base picture, and the image is then saved without annotation
    // data.
    buildSidecar: async () => base && buildSidecar(image, base, ops),
    onCopyImage: props.onCopyImage,
  });

  // Does nothing during a save, or when there is no step in this direction. A running gesture is
  // stopped first, so that it can't go on changing a document that has just been replaced.
  const step = (direction: 'undo' | 'redo') => {
    if (work.isSaving || !(direction === 'undo' ? document.canUndo : document.canRedo)) return;
    gestures.stop();
    // Only the crop tool lets the user change or cancel the frame.
    if (document.restoresCrop[direction]) setTool('crop');
    document[direction]();
    select([]);
  };
  // `actions` calls these instead of the plain functions. After `withTypedText` has caused a new
  // render, they lead to the functions of that render, which know the committed text. The
  // functions of the older render would still work with the operations from before.
  const latest = useStableActions({
    step,
    copy: work.copy,
    save: () => work.save(onSaveImage),
    saveToRecorder: () => onSaveImageToRecorder && work.save(onSaveImageToRecorder),
    send: () => onSendImageToChat && work.save(onSendImageToChat),
    renderImage,
  });
  /** Commits the text being typed before calling `act`, for example so that a saved image contains this text. */
  const withTypedText = <Result,>(act: () => Result): Result => {
    // `flushSync` makes React render and run the layout effect at once, so `lastScene` already
    // contains the text when `act` runs. With an ordinary state update, `act` would run before the
    // redraw.
    flushSync(() => finishTyping.current?.());
    return act();
  };
  const actions = useStableActions({
    copy: () => withTypedText(latest.copy),
    save: () => withTypedText(latest.save),
    saveToRecorder: () => withTypedText(latest.saveToRecorder),
    send: () => withTypedText(latest.send),
    undo: () => withTypedText(() => latest.step('undo')),
    redo: () => withTypedText(() => latest.step('redo')),
    clear() {
      if (work.isSaving) return;
      // Keeps the crop, which isn't an annotation. With nothing to clear, the same array is
      // returned instead of a filtered copy.
      document.change((now) => (annotations.length > 0 ? now.filter(({ type }) => type === 'crop') : now));
      select([]);
    },
    deleteSelection() {
      gestures.stop();
      // The crop has no annotation id, so it is checked first and kept.
      document.change((now) => now.filter((op) => op.type === 'crop' || !selection.includes(op.annotation.id)));
      select([]);
    },
    selectTool(next: EditorTool) {
      // Choosing the magnifier a second time switches it off and returns to the select tool.
      const chosen = next === 'magnifier' && tool === 'magnifier' ? 'select' : next;
      gestures.stop();
      setTool(chosen);
      // Switching to the select tool keeps the selection, so an annotation that was just drawn can
      // be adjusted.
      if (chosen !== 'select') select([]);
    },
    applyCrop() {
      // The rendering contains the annotations as pixels. Once it is the base picture, they can no
      // longer be selected, so the selection is emptied too. Without a crop or a drawn scene,
      // nothing changes.
      const rendered = crop && renderImage();
      if (!rendered) return;
      document.replaceBase(rendered);
      select([]);
      setTool('select');
    },
    cancelCrop() {
      gestures.stop();
      // Removes the frame but keeps the annotations, unlike applying the crop.
      document.change((now) => (crop ? now.filter(({ type }) => type !== 'crop') : now));
      setTool('select');
    },
  });

  // Optional commands are added only when the parent can carry them out, so callers can tell from
  // a missing key that a command is unavailable.
  useImperativeHandle(props.commandsRef, () => ({
    save: actions.save,
    ...(onSaveImageToRecorder && { 'save-to-recorder': actions.saveToRecorder }),
    ...(onSendImageToChat && { 'send-to-chat': actions.send }),
    copy: actions.copy,
    'clear-annotations': actions.clear,
    undo: actions.undo,
    redo: actions.redo,
  }));
  // The handle is itself a function, hence the two arrows. It returns null, not a promise, when
  // there is nothing to render.
  useImperativeHandle(props.exportRef, () => () => {
    const rendered = withTypedText(latest.renderImage);
    return rendered && canvasToDataUrl(rendered);
  });
  useImageKeys({
    ...actions,
    saveToRecorder: onSaveImageToRecorder && actions.saveToRecorder,
    isCropping,
    isTyping: textBox !== null,
    hasSelection: selected.length > 0,
    isCopying: work.isCopying,
    isSaving: work.isSaving,
  });
  // A new capture starts without a selection.
  // biome-ignore lint/correctness/useExhaustiveDependencies: resets only for another capture
  useEffect(() => select([]), [image.dataUrl]);

  // Display pixels per image pixel, the inverse of `viewScale`. The height is measured separately
  // from the width, and before the first layout both use the same factor.
  const scaleY = layout ? layout.image.height / size.height : 1 / viewScale;
  const stageScale = { scaleX: 1 / viewScale, scaleY, markScale };
  const isDragging = gestures.dragged || gestures.marquee || gestures.preview;
  // The options would be in the way during a drag or a crop. With the pen they appear only while a
  // text box is open.
  const hasOptions = !isCropping && !isDragging && (tool !== 'pen' || textBox);
  const shared = { document, tool, selected, typing, stageScale };

  return (
    <div className={styles.editor}>
      {isCropping ? (
        <CropBar onCancel={actions.cancelCrop} onApply={actions.applyCrop} />
      ) : (
        <ImageToolBar
          tool={tool}
          onSelectTool={actions.selectTool}
          canUndo={document.canUndo && !work.isSaving}
          canRedo={document.canRedo && !work.isSaving}
          onUndo={actions.undo}
          onRedo={actions.redo}
          saveFormat={saveFormat}
          cloudLinked={cloudLinked}
          canCopyLink={onSaveImageToRecorder !== undefined}
          canSend={onSendImageToChat !== undefined}
          canClear={annotations.length > 0 && !work.isSaving}
          isSaving={work.isSaving}
          isCopying={work.isCopying}
          onSave={actions.save}
          onCopyLink={actions.saveToRecorder}
          onSend={actions.send}
          onCopy={actions.copy}
          onClear={actions.clear}
        />
      )}
      <p className={styles.template} title={props.filenameTemplate}>
        {translator.__('clips_editor_template')} <b>{props.filenameTemplate}</b>
      </p>
      {/* The image can't be edited during a save. New annotations would be missing in the file, and lost when the window closes. */}
      <div className={styles.viewport} inert={work.isSaving}>
        {/* biome-ignore lint/a11y/noStaticElementInteractions: dragging needs a pointer */}
        <div ref={stage} className={styles.stage} onMouseDown={gestures.pressBeside}>
          <div
            className={styles.picture}
            data-tall={isTall(size) || undefined}
            style={{ '--ratio': size.width / size.height } as CSSProperties}
          >
            <canvas
              ref={canvas}
              className={styles.canvas}
              width={image.width}
              height={image.height}
              data-ready={base !== null || undefined}
              data-pen={tool === 'pen' || undefined}
              style={{
                width: ownWidth,
                cursor: gestures.cursor,
              }}
              {...pen.handlers}
              {...gestures.handlers}
            />
            {layout && (
              <ImageOverlays
                {...shared}
                size={size}
                layout={layout}
                isCropping={isCropping}
                gestures={gestures}
                finishRef={finishTyping}
              />
            )}
          </div>
          {layout && hasOptions && (
            <SelectionOptions {...shared} layout={layout} settings={settings} changeSettings={changeSettings} />
          )}
        </div>
      </div>
      <p className={styles.status} role="status">
        {work.status}
      </p>
    </div>
  );
}
