import type { RootState } from '../../foundation/store/store';
import { canShowSidePanel } from '../../navigation/canShowSidePanel';
import type { ScheduledRoom } from './scheduledSlice';

/** A constant, because a new object each time would make the components render again. */
const noScheduled: ScheduledRoom = { status: 'idle', items: [], hasMore: false, error: null };

export const selectScheduledRoom = (state: RootState, roomId: number | string | null | undefined): ScheduledRoom =>
  (roomId != null && state.scheduled.byRoom[roomId]) || noScheduled;
export const selectScheduledPanel = (state: RootState) => state.scheduled.panel;
export const selectScheduledBusy = (state: RootState) => state.scheduled.busy;
export const selectScheduledRowErrors = (state: RootState) => state.scheduled.rowErrors;
export const selectScheduledEditing = (state: RootState) => state.scheduled.editing;

/** False when the panel is closed, or when something covers it, for example the notepad. */
export const isScheduledPanelVisible = (state: RootState): boolean =>
  state.scheduled.panel !== null && canShowSidePanel(state, state.scheduled.panel.chatId);
