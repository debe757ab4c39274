import { isTextField } from './writing';

/**
 * Prevents the browser from opening a file or link that no drop target accepts. Files can be dragged over rich text
 * editors, because these accept images. Other files are refused only when they are dropped.
 */
export function refuseUnhandledDrop(event: DragEvent): void {
  const { type, defaultPrevented, dataTransfer } = event;
  const target = event.target as HTMLElement | null;
  if (defaultPrevented || !dataTransfer) return;
  if (dataTransfer.types.includes('Files')) {
    if (type === 'dragover' && target?.isContentEditable) return;
  } else if (!dataTransfer.types.includes('text/uri-list') || target?.isContentEditable || isTextField(target)) return;
  event.preventDefault();
  dataTransfer.dropEffect = 'none';
}
