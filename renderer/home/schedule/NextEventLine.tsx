/*
 * Condenses the day to one line with the time, the title and, when the event can be joined, a
 * button for that.
 */
import { Button } from '@mantine/core';
import { translator } from '../../foundation/text/translator';
import type { EventActions } from '../actions/todayActions';
import type { ScheduleEvent } from '../homeSchemas';
import { joinableUrl, splitDayEvents } from '../rules/dayEvents';
import { EventTitle } from './EventTitle';
import styles from './schedule.module.css';
import { scheduleTimeLabel } from './scheduleTimeLabel';

interface NextEventLineProps {
  events: readonly ScheduleEvent[];
  zone: string;
  now: number;
  actions: EventActions;
}

/** The next event, shown at the top when the window is too narrow for the schedule beside it. */
export function NextEventLine({ events, zone, now, actions }: NextEventLineProps) {
  // The same split as in `ScheduleCard`, so for equal `events` and `now` both pick the same event.
  // Nothing is rendered when the split gives no such event, even if `events` isn't empty.
  const { focal } = splitDayEvents(events, now);
  if (!focal) return null;
  const joinUrl = joinableUrl(focal, now);
  return (
    <div className={styles.next}>
      <span>{scheduleTimeLabel(focal, zone, now)}</span>
      <EventTitle title={focal.title} link={focal.web_path} onOpen={actions.onOpen} />
      {joinUrl && (
        <Button size="compact-sm" fz="xs" onClick={() => actions.onJoin(joinUrl)}>
          {translator.__('home_join')}
        </Button>
      )}
    </div>
  );
}
