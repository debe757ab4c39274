/*
 * Uploads files dropped on the panel and keeps a card for each until its upload is in the library.
 * While a drag passes over, `hover` decides the hint and the cursor. `drop` then sorts the files,
 * reports the rejected ones through `setError` and hands the accepted ones to `onUpload`. An
 * effect removes cards as `uploads` and `cloud.items` change.
 */
import { type DragEvent, useEffect, useState } from 'react';
import { platform } from '../../foundation/platform/platform';
import { translator } from '../../foundation/text/translator';
import { carriesFiles } from '../../foundation/utils/carriesFiles';
import { dropHasSupportedFile, sortDroppedFiles } from './droppedFiles';
import type { LocalCapture } from './localCaptures';
import type { ClipsPanelControls } from './useClipsPanelControls';

export type DropHint = 'upload' | 'unsupported' | 'not-allowed';

/** Uploads files that the user drops on the panel. Returns the files, to show them until they are in the library. */
export function useDroppedFiles({ props, setError }: ClipsPanelControls, showAllRecordings: () => void) {
  const { recorderEnabled, uploadAllowed, uploads, cloud, onUpload } = props;
  const [hint, setHint] = useState<DropHint | null>(null);
  const [dropped, setDropped] = useState<LocalCapture[]>([]);

  useEffect(() => {
    const inCloud = new Set(cloud.items.map(({ id }) => id));
    // An upload that is done but not yet in `cloud.items` still keeps its card, so the capture
    // doesn't vanish before the library lists it.
    const isOver = ({ id }: LocalCapture) => {
      const upload = uploads[id];
      if (upload?.phase === 'cancelled') return true;
      return upload?.phase === 'done' && upload.recordingId !== undefined && inCloud.has(upload.recordingId);
    };
    // Returning the same array when nothing is over lets React skip a drawing.
    setDropped((current) => (current.some(isOver) ? current.filter((capture) => !isOver(capture)) : current));
  }, [uploads, cloud.items]);

  const hover = (event: DragEvent) => {
    if (!carriesFiles(event)) return;
    event.preventDefault();
    const isSupported = dropHasSupportedFile(event.dataTransfer.items);
    const next = uploadAllowed ? (isSupported ? 'upload' : 'unsupported') : 'not-allowed';
    event.dataTransfer.dropEffect = next === 'upload' ? 'copy' : 'none';
    setHint(next);
  };

  const drop = (event: DragEvent) => {
    if (!carriesFiles(event)) return;
    event.preventDefault();
    setHint(null);
    if (!uploadAllowed) {
      setError(translator.__('recorder_upload_failed_auth'));
      return;
    }
    const { accepted, message } = sortDroppedFiles([...event.dataTransfer.files], platform.webUtils.getPathForFile);
    setError(message);
    if (!accepted.length) return;
    // The cards with the result of each upload exist only while this panel is loaded. It must therefore stay loaded,
    // even if the user switches to another panel.
    props.onKeepAlive();
    // A capture whose ID is already shown gets no second card, although `onUpload` below still
    // runs for it.
    setDropped((current) => {
      const known = new Set(current.map(({ id }) => id));
      return [...accepted.filter(({ id }) => !known.has(id)), ...current];
    });
    for (const capture of accepted) onUpload(capture);
    showAllRecordings();
  };

  return {
    hint,
    dropped,
    dismiss: (id: string) => setDropped((current) => current.filter((capture) => capture.id !== id)),
    dropTarget: recorderEnabled
      ? {
          onDragEnter: hover,
          onDragOver: hover,
          // This event also fires when the pointer moves onto a child element. The hint goes only
          // when the pointer enters something outside, or leaves the window, where `relatedTarget`
          // is null.
          onDragLeave: (event: DragEvent) => {
            if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setHint(null);
          },
          onDrop: drop,
        }
      : {},
  };
}
