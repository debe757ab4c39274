/*
 * Reads the state of the open forward dialog, which is null while it is closed.
 */
import type { RootState } from '../../foundation/store/store';

export const selectForward = (state: RootState) => state.messageActions.forward;
