/**
 * A file that was dropped beside the places that take one would open in a window of its own. Hears of a drag after all of
 * them. What one writes in lets a file be held over it unasked, and takes pictures alone.
 */
export function refuseStrayFile(event: DragEvent): void {
  const { type, target, defaultPrevented, dataTransfer } = event;
  if (defaultPrevented || !dataTransfer?.types.includes('Files')) return;
  if (type === 'dragover' && (target as HTMLElement | null)?.isContentEditable) return;
  event.preventDefault();
  dataTransfer.dropEffect = 'none';
}
