import { useState } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { translator } from '../../foundation/text/translator';
import { useStableActions } from '../../foundation/useStableActions';
import type { SourceRow } from '../calendarModel';
import type { CalendarConfig, CalendarEventRow, CalendarViewName } from '../calendarSchemas';
import { CalendarHeader } from './CalendarHeader';
import styles from './CalendarPanel.module.css';
import { CalendarRangeView } from './CalendarRangeView';
import { CalendarSettings } from './CalendarSettings';

export interface CalendarPanelProps {
  config: CalendarConfig | null;
  settingsOpen: boolean;
  settingsError: string | null;
  busy: boolean;
  /** The reason why the configuration could not be loaded. */
  error: string | null;
  loading: boolean;
  online: boolean;
  narrow: boolean;
  view: CalendarViewName;
  /** The selected date. All dates have the form 2024-09-06. */
  anchor: string;
  days: readonly string[];
  events: readonly CalendarEventRow[];
  sources: readonly SourceRow[];
  /** True when all events of the selected calendars have been loaded. */
  complete: boolean;
  settings: (open: boolean) => void;
  saveDefault: () => void;
  select: (event: CalendarEventRow) => void;
  create: (date?: string, hour?: number) => void;
  refresh: () => void;
  retry: (sourceId: string) => void;
  changeView: (view: CalendarViewName) => void;
  changeDate: (date: string) => void;
  toggleSource: (sourceId: string) => void;
  resetSources: () => void;
  clearSources: () => void;
  /** Lists all events of a day in the panel at the side. */
  dayAgenda: (date: string) => void;
  invites: () => void;
  open: (path: string) => void;
}

/**
 * Returns a warning if a selected calendar could not be loaded, because missing events look like free time. Null for an
 * empty agenda, which shows its own warning.
 */
function whyEmpty({ view, events, sources }: CalendarPanelProps): string | null {
  const isUnread = sources.some(({ selected, unread }) => selected && unread);
  return isUnread && !(view === 'agenda' && events.length === 0) ? translator.__('calendar_events_missing') : null;
}

/** Tells the user why events are missing or may be out of date. */
function PanelStatus(props: CalendarPanelProps) {
  const { config, online, refresh } = props;
  const error = props.error ?? whyEmpty(props);
  const className = config ? styles.status : styles.only;
  if (!online) {
    return (
      <p className={className} role="status">
        {translator.__(config ? 'calendar_offline_old' : 'calendar_offline_empty')}
      </p>
    );
  }
  return error === null ? null : (
    <p className={className} role="status">
      {error}
      <button type="button" className={controls.link} onClick={refresh}>
        {translator.__('drive_retry')}
      </button>
    </p>
  );
}

function SourcesBar({ zone, sources, settings }: Pick<CalendarPanelProps, 'sources' | 'settings'> & { zone: string }) {
  const selected = sources.filter((source) => source.selected);
  return (
    <div className={styles.bar}>
      <span>{zone}</span>
      {selected.some(({ loading }) => loading) && (
        <span role="status">{translator.__('calendar_updating_events')}</span>
      )}
      {selected.some(({ error, partial }) => error !== null || partial) && (
        <button type="button" className={`${controls.link} ${styles.attention}`} onClick={() => settings(true)}>
          {translator.__('calendar_sources_attention')}
        </button>
      )}
      {selected.length === 0 && <span>{translator.__('calendar_no_sources')}</span>}
    </div>
  );
}

export function CalendarPanel(props: CalendarPanelProps) {
  const { config, loading, online, view, days, events, sources, complete, settings } = props;
  const { select, create, dayAgenda, retry, changeDate, changeView } = props;
  /** Each click on "Today" creates a new view, because a view scrolls to today only when it is created. */
  const [todayClicks, setTodayClicks] = useState(0);
  const day = (date: string) => {
    changeDate(date);
    changeView('day');
  };
  const actions = useStableActions({ select, create, dayAgenda, retry, day });
  const zone = config?.time_zone || 'UTC';
  return (
    <section className={styles.panel} aria-label={translator.__('calendar_title')} data-testid="calendar">
      <CalendarHeader
        {...props}
        changeDate={(date) => {
          changeDate(date);
          if (!date) setTodayClicks(todayClicks + 1);
        }}
      />
      <PanelStatus {...props} />
      {loading && !config && <ListPlaceholder state="loading" />}
      {config && (
        <>
          <SourcesBar zone={zone} sources={sources} settings={settings} />
          <CalendarRangeView
            key={todayClicks}
            view={view}
            days={days}
            events={events}
            sources={sources}
            complete={complete}
            zone={zone}
            {...actions}
            canCreate={config.can_create && online}
          />
        </>
      )}
      <CalendarSettings {...props} />
    </section>
  );
}
