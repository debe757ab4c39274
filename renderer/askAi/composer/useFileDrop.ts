import { type DragEvent, useRef, useState } from 'react';
import { carriesFiles } from '../../foundation/utils/carriesFiles';

/**
 * Returns event handlers for an element on which files can be dropped. `isOver` is true while files are dragged over
 * it.
 */
export function useFileDrop(isFull: boolean, onDrop: (files: File[]) => void) {
  const [isOver, setOver] = useState(false);
  /**
   * How many nested elements the dragged files are over. A plain flag wouldn't work, because the browser reports
   * entering a child before leaving its parent.
   */
  const depth = useRef(0);
  const change = (nextDepth: number) => {
    depth.current = Math.max(0, nextDepth);
    setOver(depth.current > 0);
  };
  const handlers = {
    onDragEnter(event: DragEvent) {
      if (carriesFiles(event)) change(depth.current + 1);
    },
    onDragOver(event: DragEvent) {
      if (!carriesFiles(event)) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = isFull ? 'none' : 'copy';
    },
    onDragLeave(event: DragEvent) {
      if (carriesFiles(event)) change(depth.current - 1);
    },
    onDrop(event: DragEvent) {
      if (!carriesFiles(event)) return;
      event.preventDefault();
      // Without this call, the views around this element would also handle the dropped files.
      event.stopPropagation();
      change(0);
      onDrop([...event.dataTransfer.files]);
    },
  };
  return { isOver, handlers };
}
