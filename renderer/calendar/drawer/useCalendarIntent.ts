import { useEffect, useEffectEvent } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { CalendarEventRow } from '../calendarSchemas';
import { type CalendarIntent, calendarActions } from '../calendarSlice';
import type { CalendarDrawerModel } from './useCalendarDrawer';

/**
 * Returns the calendar entry for an event that was opened by a link. Only the ID of the event is known until its
 * details are loaded.
 */
const linkedEvent = (eventId: string, occurrenceId: string | null): CalendarEventRow => ({
  key: `link:${eventId}`,
  event_id: eventId,
  occurrence_id: occurrenceId,
  title: translator.__('calendar_event'),
  start: '',
  end: '',
  all_day: false,
  source: 'native',
});

/**
 * Opens what a link or another view has requested, for example an event. Does nothing while a change is being sent,
 * because the drawer may close afterwards.
 */
export function useCalendarIntent(
  isReady: boolean,
  drawer: CalendarDrawerModel,
  guarded: (step: () => void) => void,
): void {
  const dispatch = useDispatch<AppDispatch>();
  const intent = useSelector(({ calendar }: RootState) => calendar.intent);
  const follow = useEffectEvent((wanted: CalendarIntent) => {
    dispatch(calendarActions.linkConsumed());
    guarded(() => {
      if ('newEvent' in wanted) drawer.openNewEvent(wanted.newEvent);
      else if ('panel' in wanted) {
        drawer.close();
        drawer.openPendingInvites();
      } else drawer.openCalendarEvent(linkedEvent(wanted.eventId, wanted.occurrenceId));
    });
  });
  useEffect(() => {
    if (isReady && intent) follow(intent);
  }, [isReady, intent]);
}
