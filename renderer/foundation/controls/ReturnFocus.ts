import { useReturnFocus } from './useReturnFocus';

/**
 * Returns the focus when a dialog closes that was open when it was first rendered. The toolkit doesn't do it for those.
 * Render it inside the dialog.
 */
export function ReturnFocus(): null {
  useReturnFocus();
  return null;
}
