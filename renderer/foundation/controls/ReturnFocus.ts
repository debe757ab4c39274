import { useReturnFocus } from './useReturnFocus';

/**
 * Render this component inside a dialog that is mounted already open. It returns the focus when the dialog closes,
 * which Mantine doesn't do for such dialogs.
 */
export function ReturnFocus(): null {
  useReturnFocus();
  return null;
}
