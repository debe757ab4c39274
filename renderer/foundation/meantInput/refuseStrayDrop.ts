import { isTextField } from './writing';

/**
 * Prevents the browser from opening a dropped file or link in a new window. Runs after all drop targets. Text fields
 * accept links as text. Rich text editors allow every file to be dragged over them, but accept only images, so other
 * files are refused on the drop.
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
