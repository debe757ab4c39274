/*
 * Translates a key press into a command name and leaves running it to the caller. Keys held with
 * the platform's modifier are looked up in one table and plain keys in another.
 */
import { letterOf } from '../../foundation/controls/letterOf';

export type PdfKeyCommand =
  'escape' | 'find' | 'zoomIn' | 'zoomOut' | 'zoomReset' | 'nextPage' | 'previousPage' | 'firstPage' | 'lastPage';

const withModifier: Record<string, PdfKeyCommand> = {
  f: 'find',
  '=': 'zoomIn',
  '+': 'zoomIn',
  '-': 'zoomOut',
  _: 'zoomOut',
  0: 'zoomReset',
};
const alone: Record<string, PdfKeyCommand> = {
  ArrowRight: 'nextPage',
  ArrowLeft: 'previousPage',
  Home: 'firstPage',
  End: 'lastPage',
};

const isTyping = (target: EventTarget | null) =>
  target instanceof HTMLElement &&
  (target.isContentEditable || target.matches('input, textarea, select, [contenteditable="true"]'));

type Key = Pick<KeyboardEvent, 'key' | 'code' | 'altKey' | 'ctrlKey' | 'metaKey' | 'target'>;

/** Returns the viewer's command for a key press. Null for any other key. */
export function pdfViewerKeyCommand(event: Key, isMac: boolean): PdfKeyCommand | null {
  const { key, altKey, ctrlKey, metaKey, target } = event;
  // Returns even when the table has no match, so Ctrl+ArrowRight gives null instead of turning the
  // page. Alt is excluded here and falls through to the checks below.
  if ((isMac ? metaKey : ctrlKey) && !altKey) return withModifier[letterOf(event) || key] ?? null;
  if (key === 'Escape') return 'escape';
  if (metaKey || ctrlKey || altKey || isTyping(target)) return null;
  return alone[key] ?? null;
}
