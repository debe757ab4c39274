/*
 * Renders one event in detail: its time, its title, a line with place, host and source, and the
 * buttons that apply to it. It holds no state; the parent supplies the event and the clock, and
 * clicks go back through `actions`. Joining needs a link from `joinableUrl`, the notes button
 * needs both the `notes` flag and the event's own `notes` record, and a reply is offered when
 * `needsResponse` says so.
 */
import { Button } from '@mantine/core';
import { Video } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { EventActions } from '../actions/todayActions';
import type { ScheduleEvent } from '../homeSchemas';
import { joinableUrl, needsResponse } from '../rules/dayEvents';
import { joinParts } from '../rules/todayLabels';
import { EventTitle } from './EventTitle';
import { RsvpButtons } from './RsvpButtons';
import styles from './schedule.module.css';
import { scheduleTimeLabel } from './scheduleTimeLabel';

interface FocalEventProps {
  event: ScheduleEvent;
  zone: string;
  now: number;
  states: readonly string[];
  notes: boolean;
  online: boolean;
  busy: boolean;
  actions: EventActions;
}

/** The current or next event. */
export function FocalEvent({ event, zone, now, states, notes, online, busy, actions }: FocalEventProps) {
  const joinUrl = joinableUrl(event, now);
  // Picks the label, not whether the button appears: if the event's `notes` record has no
  // `meeting_id`, the button offers to take notes. The loose comparison covers null and undefined,
  // while an ID of 0 would still count.
  const hasNotes = event.notes?.meeting_id != null;
  return (
    <div className={styles.focal}>
      <p>{scheduleTimeLabel(event, zone, now)}</p>
      <EventTitle title={event.title} link={event.web_path} onOpen={actions.onOpen} />
      <p>{joinParts([event.location, event.host_name, event.source_label])}</p>
      <div className={styles.buttons}>
        {joinUrl && (
          <Button size="xs" leftSection={<Icon icon={Video} size={14} />} onClick={() => actions.onJoin(joinUrl)}>
            {translator.__('home_join')}
          </Button>
        )}
        {notes && event.notes && (
          <Button size="xs" variant="default" disabled={!online || busy} onClick={() => actions.onNotes(event)}>
            {translator.__(hasNotes ? 'home_open_notes' : 'home_take_notes')}
          </Button>
        )}
        {needsResponse(event) && (
          <RsvpButtons
            states={states}
            online={online}
            busy={busy}
            current={event.response}
            onAnswer={(state) => actions.onAnswer(event, state)}
          />
        )}
      </div>
    </div>
  );
}
