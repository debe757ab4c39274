import { selectAppAccessible } from '../bootstrap/bootstrapSelectors';
import type { AppThunk } from '../foundation/store/store';
import { homeAccountKey } from '../home/homeAccountKey';
import { navigationSliceActions } from '../navigation/navigationSlice';
import { type CalendarIntent, calendarActions } from './calendarSlice';

/** Opens an event, a new event or the invitations in the calendar. Returns false if the user has no calendar. */
export const openInCalendar =
  (intent: CalendarIntent): AppThunk<boolean> =>
  (dispatch, getState) => {
    if (selectAppAccessible('calendar')(getState()) !== true) return false;
    const account = homeAccountKey(getState());
    if ('newEvent' in intent) dispatch(calendarActions.eventRequested({ account, event: intent.newEvent }));
    else if ('panel' in intent) dispatch(calendarActions.invitationsOpened({ account }));
    else dispatch(calendarActions.linkOpened({ account, ...intent }));
    dispatch(navigationSliceActions.toggleCalendarPanel(true));
    return true;
  };
