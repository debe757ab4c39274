/*
 * Shows one event for reading, with the user's reply and the actions that the event allows.
 * `CalendarEventDetails` hands all its props on to three parts: the facts, the reply section and
 * the action buttons. The event, the unsent reply, the busy flag and the error belong to the
 * caller, and clicks reach it through callbacks. The only state kept here is whether the question
 * about cancelling the event is shown.
 */
import { Alert, Button } from '@mantine/core';
import { Clock, MapPin, SquareArrowOutUpRight, User, Users, Video } from 'lucide-react';
import { useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { CalendarConfig, CalendarEventDetail } from '../calendarSchemas';
import { asObject, asText, htmlToText } from '../looseFields';
import { eventWhenLabel } from '../views/eventLabels';
import styles from './CalendarEvent.module.css';
import type { EventReply, ReplyScope } from './eventReply';
import { ReplySection } from './ReplySection';

/**
 * `state` is one of the states in `config.rsvp`. `reasonKey` is an empty string unless the user
 * declines.
 */
export type Respond = (state: string, scope: ReplyScope, comment: string, reasonKey: string) => void;

export interface CalendarEventDetailsProps {
  detail: CalendarEventDetail;
  /**
   * Null until the user picks an answer, and null again when they drop it.
   */
  reply: EventReply | null;
  onReply: (reply: EventReply | null) => void;
  config: CalendarConfig;
  online: boolean;
  busy: boolean;
  error: string | null;
  reload?: () => void;
  edit: () => void;
  cancel: () => void;
  respond: Respond;
  /**
   * Gets the link of an online meeting as well as the event's `web_path` and `edit_path`, so it
   * must cope with both.
   */
  open: (link: string) => void;
}

function EventFacts({ detail, config, busy, open }: CalendarEventDetailsProps) {
  const place = asText(detail.location_physical);
  const meeting = asText(detail.location_virtual_link);
  const description = htmlToText(detail.description_rich);
  const host = asText(asObject(detail.host).name);
  // The time is shown in the calendar's zone, not in the event's own, so that zone is named below
  // it. An all-day event shows the all-day label instead. Conditions that don't apply leave a
  // falsy value in the list, which is filtered out before joining: a repeating all-day event gives
  // two notes with one dot between them.
  const notes = [
    detail.all_day ? translator.__('calendar_all_day') : config.time_zone,
    detail.recurring && translator.__('calendar_repeats'),
    detail.cancelled && translator.__('calendar_cancelled'),
  ];
  return (
    <>
      <div className={styles.fact}>
        <Icon icon={Clock} />
        <p>
          <strong>{eventWhenLabel(detail, config.time_zone)}</strong>
          <small>{notes.filter(Boolean).join(' · ')}</small>
        </p>
      </div>
      {place && (
        <div className={styles.fact}>
          <Icon icon={MapPin} />
          <p>{place}</p>
        </div>
      )}
      {meeting && (
        <Button
          className={styles.join}
          disabled={busy}
          leftSection={<Icon icon={Video} size={16} />}
          rightSection={<Icon icon={SquareArrowOutUpRight} size={14} />}
          onClick={() => open(meeting)}
        >
          {translator.__('calendar_join')}
        </Button>
      )}
      {description && <p className={styles.description}>{description}</p>}
      {host && (
        <div className={styles.fact}>
          <Icon icon={User} />
          <p>{translateFormat('calendar_organized_by', { name: host })}</p>
        </div>
      )}
      {detail.can_view_attendees && (
        <Button
          variant="default"
          className={styles.guests}
          disabled={busy}
          leftSection={<Icon icon={Users} size={16} />}
          onClick={() => open(detail.web_path)}
        >
          {translator.__('calendar_view_guests')}
        </Button>
      )}
    </>
  );
}

function EventActions(props: CalendarEventDetailsProps) {
  const { detail, busy, online, edit, cancel, open } = props;
  /** Undefined until the user has clicked "Cancel event". */
  const [isCancelling, setCancelling] = useState<boolean>();
  // Cancelling and editing need the connection. Buttons that only open the browser or close the
  // question depend on `busy` alone, so they stay enabled offline.
  const isHeld = busy || !online;
  // The question replaces the buttons below. "Keep event" gets the focus, so pressing Enter a
  // second time doesn't cancel the event. `cancel` doesn't reset `isCancelling`, so the question
  // stays while the request runs and also after a failure, as long as this component stays
  // mounted.
  if (isCancelling) {
    return (
      <div className={styles.question}>
        <p>{translator.__('calendar_cancel_question')}</p>
        <div className={styles.buttons}>
          <Button variant="default" autoFocus disabled={busy} onClick={() => setCancelling(false)}>
            {translator.__('calendar_keep_event')}
          </Button>
          <Button color="red" disabled={isHeld} onClick={cancel}>
            {translator.__('calendar_confirm_cancel')}
          </Button>
        </div>
      </div>
    );
  }
  // The browser button appears only if `can_edit` is false and `can_edit_in_browser` is true, so
  // the two edit buttons never appear together.
  return (
    <div className={styles.buttons}>
      {detail.can_cancel && (
        <Button
          variant="subtle"
          color="red"
          // The clicked "Keep event" has disappeared, so this button gets the focus back.
          autoFocus={isCancelling === false}
          disabled={isHeld}
          onClick={() => setCancelling(true)}
        >
          {translator.__('calendar_cancel_event')}
        </Button>
      )}
      {detail.can_edit && (
        <Button variant="default" disabled={isHeld} onClick={edit}>
          {translator.__('calendar_edit_event')}
        </Button>
      )}
      {!detail.can_edit && detail.can_edit_in_browser && (
        <Button
          variant="default"
          disabled={busy}
          rightSection={<Icon icon={SquareArrowOutUpRight} size={14} />}
          onClick={() => open(detail.edit_path)}
        >
          {translator.__('calendar_edit_in_browser')}
        </Button>
      )}
    </div>
  );
}

export function CalendarEventDetails(props: CalendarEventDetailsProps) {
  const { detail, busy, error, reload, reply } = props;
  return (
    <div className={styles.details} aria-busy={busy}>
      <EventFacts {...props} />
      {/* An event can end while the user is writing a comment, which must stay visible. */}
      {(detail.can_respond || reply) && <ReplySection {...props} />}
      {error && (
        <Alert color="red" role="alert">
          {error}
        </Alert>
      )}
      {reload && (
        <Button variant="default" disabled={busy} onClick={reload}>
          {translator.__('calendar_reload_event')}
        </Button>
      )}
      <EventActions {...props} />
    </div>
  );
}
