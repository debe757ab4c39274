/*
 * Renders the edited image to a data URL and hands it to the caller's copy or save function. Both
 * actions run in the same order: render, clear the old status, set the busy flag, wait for the
 * handler, then report success or the error. The status text is shared by both and disappears
 * after a while.
 */
import { useEffect, useState } from 'react';
import type { AnnotationsSidecar } from '../../common/annotationsFile';
import type { ImageFormat } from '../../common/captureRecords';
import { fillTemplate } from '../../renderer/foundation/text/fillTemplate';
import { translator } from '../../renderer/foundation/text/translator';
import { canvasToDataUrl } from './exportPicture';

/** Resolves to the path of the saved file. */
export type SaveImage = (dataUrl: string, sidecar: AnnotationsSidecar | null) => Promise<string>;

interface ActionOptions {
  saveFormat: ImageFormat;
  /** Draws the image with its annotations and crop. Null when the image hasn't loaded. */
  renderImage: () => HTMLCanvasElement | null;
  buildSidecar: () => Promise<AnnotationsSidecar | null>;
  onCopyImage: (dataUrl: string) => Promise<unknown>;
}

const STATUS_MS = 5000;
/**
 * An error with an empty message also gets the translated fallback.
 */
const messageOf = (error: unknown, otherwise: string) =>
  (error instanceof Error && error.message) || translator.__(otherwise);

/** Copies and saves the image, and returns a status text about the result. */
export function useImageActions({ saveFormat, renderImage, buildSidecar, onCopyImage }: ActionOptions) {
  const [isCopying, setCopying] = useState(false);
  const [isSaving, setSaving] = useState(false);
  // An object rather than a string, so that reporting the same text twice still changes the state
  // and restarts the timer.
  const [status, setStatus] = useState({ text: '' });
  useEffect(() => {
    if (!status.text) return;
    const timer = setTimeout(() => setStatus({ text: '' }), STATUS_MS);
    return () => clearTimeout(timer);
  }, [status]);
  const tell = (text: string) => setStatus({ text });

  return {
    isCopying,
    isSaving,
    status: status.text,
    async copy() {
      // A second call while copying is ignored, as is a call before the image has loaded.
      const image = isCopying ? null : renderImage();
      if (!image) return;
      tell('');
      setCopying(true);
      try {
        await onCopyImage(await canvasToDataUrl(image));
        tell(translator.__('clips_editor_copied'));
      } catch (error) {
        tell(messageOf(error, 'clips_editor_copy_failed'));
      }
      // Reached after a failure too, because the catch block handles the error. Otherwise copying
      // would stay blocked.
      setCopying(false);
    },
    async save(handler: SaveImage) {
      const image = isSaving ? null : renderImage();
      if (!image) return;
      tell('');
      setSaving(true);
      try {
        // Encoding and building the sidecar run side by side. If either fails, the handler isn't
        // called and nothing is saved.
        const [dataUrl, sidecar] = await Promise.all([canvasToDataUrl(image, saveFormat), buildSidecar()]);
        tell(fillTemplate('clips_editor_saved_to', { path: await handler(dataUrl, sidecar) }));
      } catch (error) {
        tell(messageOf(error, 'clips_editor_save_failed'));
      }
      setSaving(false);
    },
  };
}
