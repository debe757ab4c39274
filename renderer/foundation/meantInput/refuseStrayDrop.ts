import { isTextField } from './writing';

/**
 * Prevents the browser from opening a file or link that is dropped outside of a drop target. Any file can be dragged
 * over a rich text editor, but only images are accepted when they are dropped.
 */
export function refuseStrayDrop(event: DragEvent): void {
  const { type, defaultPrevented, dataTransfer } = event;
  const target = event.target as HTMLElement | null;
  if (defaultPrevented || !dataTransfer) return;
  if (dataTransfer.types.includes('Files')) {
    if (type === 'dragover' && target?.isContentEditable) return;
  } else if (!dataTransfer.types.includes('text/uri-list') || target?.isContentEditable || isTextField(target)) return;
  event.preventDefault();
  dataTransfer.dropEffect = 'none';
}
