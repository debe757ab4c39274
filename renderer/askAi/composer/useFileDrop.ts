import { type DragEvent, useRef, useState } from 'react';
import { carriesFiles } from '../../foundation/utils/carriesFiles';

/** Handlers of a place that files can be dropped on, and whether some are held over it. */
export function useFileDrop(isFull: boolean, onDrop: (files: File[]) => void) {
  const [isOver, setOver] = useState(false);
  /** Entering a child comes before leaving its parent. */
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
      // The views around the box take dropped files for themselves.
      event.stopPropagation();
      change(0);
      onDrop([...event.dataTransfer.files]);
    },
  };
  return { isOver, handlers };
}
