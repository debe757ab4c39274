/*
 * Renders one event as a compact row: the start time or an all-day label, the title, the place if
 * known and a join button if `joinableUrl` gives a link.
 */
import { Button } from '@mantine/core';
import { translator } from '../../foundation/text/translator';
import type { EventActions } from '../actions/todayActions';
import type { ScheduleEvent } from '../homeSchemas';
import { formatClockTime, joinableUrl } from '../rules/dayEvents';
import { EventTitle } from './EventTitle';
import styles from './schedule.module.css';

interface ScheduleEventRowProps {
  event: ScheduleEvent;
  zone: string;
  now: number;
  /**
   * False becomes undefined for `data-muted`, so React leaves the attribute out. Passing false
   * would write the attribute with the text "false", which a style selector that tests for its
   * mere presence would still match.
   */
  muted?: boolean;
  actions: EventActions;
}

export function ScheduleEventRow({ event, zone, now, muted = false, actions }: ScheduleEventRowProps) {
  const joinUrl = joinableUrl(event, now);
  return (
    <div className={styles.row} data-muted={muted || undefined}>
      <span className={styles.time}>
        {event.all_day ? translator.__('home_all_day') : formatClockTime(event.start, zone)}
      </span>
      <div className={styles.text}>
        <EventTitle title={event.title} link={event.web_path} onOpen={actions.onOpen} />
        {event.location && <p>{event.location}</p>}
      </div>
      {joinUrl && (
        <Button size="compact-sm" fz="xs" variant="default" onClick={() => actions.onJoin(joinUrl)}>
          {translator.__('home_join')}
        </Button>
      )}
    </div>
  );
}
