import { MapPin } from 'lucide-react';
import { memo, type ReactNode, useEffect } from 'react';
import { DesktopDrawer } from '../../foundation/controls/DesktopDrawer';
import { Icon } from '../../foundation/controls/Icon';
import { LastUpdateNotice } from '../../foundation/controls/LastUpdateNotice';
import { useLast } from '../../foundation/controls/useLast';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { CalendarModel } from '../calendarModel';
import type { CalendarEventRow } from '../calendarSchemas';
import { CalendarEventDetails } from '../event/CalendarEventDetails';
import { CalendarEventEditor } from '../event/CalendarEventEditor';
import { formatDate, LONG_DAY } from '../views/calendarDates';
import { eventWhenLabel } from '../views/eventLabels';
import { DayEventsList } from './DayEventsList';
import styles from './DrawerLists.module.css';
import { InvitationsList } from './InvitationsList';
import type { CalendarDrawerModel } from './useCalendarDrawer';
import { useGuestSearch } from './useGuestSearch';

interface CalendarDrawerProps {
  active: boolean;
  online: boolean;
  model: CalendarModel;
  drawer: CalendarDrawerModel;
  /**
   * Runs `step`. If there are unsaved changes, the user must first agree to discard them. Does nothing while a change
   * is being sent.
   */
  guarded: (step: () => void) => void;
  /**
   * Closes the drawer and runs `step`. If there are unsaved changes, the user must first agree to discard them. Does
   * nothing while a change is being sent.
   */
  leaving: (step?: () => void) => void;
  /** Opens a page in the browser. */
  openPage: (path: string) => void;
  /** Closes the editor and opens the event's form on the company's website. */
  continueInBrowser: (path: string) => void;
}

/**
 * Shows an event that isn't in the company's calendar. Its details can't be loaded, so only the data from the list of
 * events is available.
 */
function PlainEvent({ row, zone }: { row: CalendarEventRow; zone: string }) {
  const kind = row.all_day ? translator.__('calendar_all_day') : zone;
  return (
    <div className={styles.plain}>
      <p>
        <strong>{eventWhenLabel(row, zone)}</strong>
      </p>
      <p className={styles.muted}>{[kind, row.source_label].filter(Boolean).join(' · ')}</p>
      {row.location && (
        <p>
          <Icon icon={MapPin} /> {row.location}
        </p>
      )}
    </div>
  );
}

function EventInDrawer({ online, model, drawer, guarded, leaving, openPage }: CalendarDrawerProps) {
  const { row, detail, loading, error, conflict, opening } = drawer;
  if (!row || !model.config) return null;
  const openAgain = () => drawer.openCalendarEvent(row);
  return (
    <>
      {row.event_id ? (
        <LastUpdateNotice
          loading={loading}
          error={detail ? null : error}
          retry={openAgain}
          populated={detail !== null}
        />
      ) : (
        <PlainEvent row={row} zone={model.zone} />
      )}
      {detail && (
        <CalendarEventDetails
          key={opening}
          detail={detail}
          config={model.config}
          online={online}
          busy={drawer.busy}
          error={error}
          reload={conflict ? () => leaving(openAgain) : undefined}
          reply={drawer.reply}
          onReply={(reply) => drawer.show({ reply })}
          edit={() => guarded(drawer.startEventEdit)}
          cancel={drawer.cancelEvent}
          respond={drawer.respond}
          open={openPage}
        />
      )}
    </>
  );
}

function EventEditor({ active, online, model, drawer, leaving, continueInBrowser }: CalendarDrawerProps) {
  const { draft, row, detail, conflict, mode, pick } = drawer;
  const { search, ...found } = useGuestSearch(active);
  const { config } = model;
  if (!draft || !config) return null;
  const editing = mode === 'edit';
  return (
    <CalendarEventEditor
      {...found}
      draft={draft}
      change={drawer.changeDraft}
      config={config}
      editing={editing}
      busy={drawer.busy}
      online={online}
      error={drawer.error}
      reload={conflict && row ? () => leaving(() => drawer.openCalendarEvent(row)) : undefined}
      save={drawer.saveEventDraft}
      close={() => leaving(() => editing && drawer.show({ mode: 'detail' }))}
      search={search}
      chosen={drawer.chosen}
      pick={(person) => {
        pick(person);
        search('');
      }}
      advanced={() => continueInBrowser(editing && detail ? detail.edit_path : config.create_path)}
    />
  );
}

function drawerTitle({ mode, date, detail, row }: CalendarDrawerModel): string {
  if (mode === 'new') return translator.__('calendar_create_event');
  if (mode === 'edit') return translator.__('calendar_edit_event');
  if (mode === 'invites') return translator.__('calendar_pending_invitations');
  if (mode === 'day') return formatDate(date, LONG_DAY);
  return detail?.title || row?.title || translator.__('calendar_event');
}

function drawerBody(props: CalendarDrawerProps): ReactNode {
  const { mode, opening } = props.drawer;
  if (mode === 'day') return <DayEventsList {...props} />;
  if (mode === 'invites') return <InvitationsList {...props} />;
  if (mode === 'new' || mode === 'edit') return <EventEditor key={`${mode} ${opening}`} {...props} />;
  return <EventInDrawer {...props} />;
}

const isOpenIn = ({ active, model, drawer: { mode } }: CalendarDrawerProps): boolean =>
  active && model.config !== null && mode !== null && mode !== 'settings';

/** Moves the keyboard focus to the drawer's title if the focused control has disappeared. */
function useFocusInside({ body, mode, opening, detail, reply }: CalendarDrawerModel): void {
  const isReplying = reply !== null;
  // biome-ignore lint/correctness/useExhaustiveDependencies: checks again whenever the drawer shows something else
  useEffect(() => {
    if (document.activeElement !== document.body) return;
    body.current?.closest('[role="dialog"]')?.querySelector('h2')?.focus();
  }, [body, mode, opening, detail, isReplying]);
}

/** Shows an event, a list or the editor beside the calendar. Does not render while it is closed. */
export const CalendarDrawer = memo(
  function EventDrawer(props: CalendarDrawerProps) {
    const { drawer, leaving, openPage } = props;
    const { mode, back, row, detail, hasReplied } = drawer;
    const isOpen = isOpenIn(props);
    useFocusInside(drawer);
    // The drawer shows its last content while it slides out of the window.
    const title = useLast(isOpen ? drawerTitle(drawer) : null);
    const body = useLast(isOpen ? drawerBody(props) : null);

    const goBack = () =>
      leaving(() => {
        if (back === 'invites' && hasReplied) drawer.openPendingInvites('', true);
        else drawer.show({ mode: back });
      });
    const page = mode === 'detail' ? asPage(detail?.web_path, row?.web_path, row?.external_url) : '';
    const pageLabel = row?.event_id
      ? translator.__('calendar_open_event_browser')
      : translateFormat('calendar_open_source_browser', {
          source: row?.source_label || translator.__('calendar_source'),
        });
    return (
      <DesktopDrawer
        open={isOpen}
        title={title ?? ''}
        close={() => leaving()}
        back={mode === 'detail' && back ? goBack : undefined}
        browser={page ? { label: pageLabel, open: () => openPage(page) } : undefined}
        bodyRef={drawer.body}
      >
        <div inert={!isOpen}>{body}</div>
      </DesktopDrawer>
    );
  },
  (before, after) => !isOpenIn(before) && !isOpenIn(after),
);

const asPage = (...paths: (string | null | undefined)[]): string => paths.find(Boolean) ?? '';
