/*
 * Shows the invitations that the drawer has loaded and opens one of them on a click. The rows are
 * loosely typed, so their fields are read through `asText` and `asObject`, and a clicked row is
 * first turned into a calendar row, which is what the drawer opens. While `invites` is null,
 * neither the empty text nor the button for more appears.
 */
import { Button } from '@mantine/core';
import { LastUpdateNotice } from '../../foundation/controls/LastUpdateNotice';
import { zonedClock } from '../../foundation/dates/zonedClock';
import { translator } from '../../foundation/text/translator';
import type { Payload } from '../../server/chatAdapters/valueRules';
import type { CalendarModel } from '../calendarModel';
import type { CalendarEventRow } from '../calendarSchemas';
import { asObject, asText } from '../looseFields';
import { formatClock, formatDate, SHORT_DAY, timeLabel } from '../views/calendarDates';
import { sourceTone } from '../views/sourceTone';
import styles from './DrawerLists.module.css';
import type { CalendarDrawerModel } from './useCalendarDrawer';

function invitationLabel(invitation: Payload, zone: string): string {
  const start = asText(invitation.start_utc);
  const clock = zonedClock(Date.parse(start), zone);
  // If the clock is not a number, the time is left out and a timed invitation shows at most its
  // host.
  const timed = Number.isNaN(clock) ? '' : `${formatClock(clock, SHORT_DAY)} · ${timeLabel(clock)}`;
  // The date is cut from the text and not converted to the zone: midnight UTC on 6 September would
  // become 5 September in New York. An empty start stays empty and is filtered out below.
  const wholeDay = start && `${formatDate(start.slice(0, 10), SHORT_DAY)} · ${translator.__('calendar_all_day')}`;
  return [invitation.all_day === true ? wholeDay : timed, asText(asObject(invitation.host).name)]
    .filter(Boolean)
    .join(' · ');
}

/**
 * The key is the invitation's id with a prefix, so id 7 gives `pending:7`.
 */
const rowOfInvitation = (invitation: Payload): CalendarEventRow => ({
  key: `pending:${asText(invitation.id)}`,
  event_id: asText(invitation.event_id),
  occurrence_id: asText(invitation.occurrence_id),
  title: asText(invitation.title),
  start: asText(invitation.start_utc),
  end: asText(invitation.end_utc),
  all_day: invitation.all_day === true,
  source: 'native',
  web_path: asText(invitation.url),
});

/** The invitations to which the user has not replied yet. */
export function InvitationsList({ drawer, model }: { drawer: CalendarDrawerModel; model: CalendarModel }) {
  // `openPendingInvites` gets no cursor on a retry, but `nextCursor` from the button for more. An
  // empty cursor hides that button.
  const { invites, loading, error, openPendingInvites, openCalendarEvent } = drawer;
  return (
    <>
      <LastUpdateNotice
        loading={loading}
        error={error}
        retry={() => openPendingInvites()}
        populated={invites !== null}
      />
      <div className={styles.list} data-moving-rows>
        {invites?.rows.map((invitation) => (
          <button
            key={asText(invitation.id)}
            type="button"
            className={sourceTone(model.sources, 'native')}
            onClick={() => openCalendarEvent(rowOfInvitation(invitation))}
          >
            <span>{asText(invitation.title)}</span>
            <small>{invitationLabel(invitation, model.zone)}</small>
          </button>
        ))}
      </div>
      {invites?.rows.length === 0 && !loading && !error && (
        <p className={styles.empty}>{translator.__('calendar_no_invitations')}</p>
      )}
      {invites?.nextCursor && (
        <Button variant="default" fullWidth disabled={loading} onClick={() => openPendingInvites(invites.nextCursor)}>
          {translator.__('calendar_load_more')}
        </Button>
      )}
    </>
  );
}
