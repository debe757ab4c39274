import { isTextField } from './writing';

/**
 * A file or link that was dropped beside the places that take one would open in a window of its own. Hears of a drag after
 * all of them. What one writes in takes links as words. It lets a file be held over it unasked, and takes pictures alone.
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
