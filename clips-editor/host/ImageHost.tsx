/*
 * Feeds the payload to `ImageEditor` and turns the editor's callbacks into bridge calls. Saves for
 * all destinations go through `saveImageCapture`, which also gets the current dirty flag and a way
 * to close the window. In the other direction, the host can ask for a fresh export, which
 * `exportRef` supplies.
 */
import { useCallback, useEffect, useRef } from 'react';
import type { AnnotationsSidecar } from '../../common/annotationsFile';
import type { ImageEditorPayload } from '../../common/captureRecords';
import type { ClipsEditorBridge } from '../../common/editorBridge';
import { editorLog } from '../editorLog';
import { type ExportRef, ImageEditor } from '../image/ImageEditor';
import type { ImageDraft } from '../image/useImageDocument';
import { useEditorCommands } from '../useEditorCommands';
import { HOST_TAG, type SaveDestination, saveImageCapture } from './saveImageCapture';

interface ImageHostProps {
  payload: ImageEditorPayload;
  bridge: ClipsEditorBridge;
}

/** Connects the image editor to the host. */
export function ImageHost({ payload, bridge }: ImageHostProps) {
  const commandsRef = useEditorCommands(bridge);
  const exportRef: ExportRef = useRef(null);
  // A ref, so that a change doesn't render again and a save reads the value of that moment, not of
  // the last render.
  const isDirty = useRef(false);
  const onDirtyChange = useCallback(
    (dirty: boolean) => {
      isDirty.current = dirty;
      bridge.setDirty(dirty);
    },
    [bridge],
  );

  // Whatever `onSyncClipboardRequest` returns becomes the cleanup of this effect.
  useEffect(
    () =>
      bridge.onSyncClipboardRequest(async () => {
        const dataUrl = await exportRef.current?.();
        // Without a mounted exporter or an exported image, the clipboard stays as it is.
        if (!dataUrl) return;
        const { written } = await bridge.copyImage({ dataUrl, onlyIfCaptureStillOnClipboard: true });
        // Only an explicit `false` counts as left alone; a missing `written` is logged as written.
        const result = written === false ? 'left alone (holds something else now)' : 'annotated image written';
        editorLog.info(HOST_TAG, `clipboard refresh on close: ${result}`);
      }),
    [bridge],
  );

  const saveTo = (destination: SaveDestination) => (dataUrl: string, sidecar: AnnotationsSidecar | null) =>
    saveImageCapture({
      bridge,
      payload,
      destination,
      dataUrl,
      sidecar,
      isDirty: isDirty.current,
      closeWindow: () => window.close(),
    });
  return (
    <ImageEditor
      image={payload.image}
      saveFormat={payload.format}
      filenameTemplate={payload.filenameTemplate}
      cloudLinked={payload.cloudRecordingId !== undefined}
      onDirtyChange={onDirtyChange}
      draft={payload.draft as ImageDraft | undefined}
      onDraft={bridge.keepDraft}
      onCopyImage={(dataUrl) => bridge.copyImage({ dataUrl })}
      onSaveImage={saveTo('local')}
      onSaveImageToRecorder={payload.recorderEnabled ? saveTo('cloud') : undefined}
      onSendImageToChat={saveTo('chat')}
      commandsRef={commandsRef}
      exportRef={exportRef}
    />
  );
}
