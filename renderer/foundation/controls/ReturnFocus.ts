import { useReturnFocus } from './useReturnFocus';

/**
 * For a dialog that stays when it closes, but may be open as it is first drawn: the toolkit notes nothing then. Stands in
 * what the dialog shows.
 */
export function ReturnFocus(): null {
  useReturnFocus();
  return null;
}
