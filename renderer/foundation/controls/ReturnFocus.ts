import { useReturnFocus } from './useReturnFocus';

/**
 * Returns the focus when a dialog closes that was already open when it was first rendered. Mantine doesn't do this for
 * such dialogs. Render this component inside the dialog.
 */
export function ReturnFocus(): null {
  useReturnFocus();
  return null;
}
