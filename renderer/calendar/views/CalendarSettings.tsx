/*
 * Draws the drawer in which the user goes to a date, makes the current view the default, selects
 * calendars and opens the calendar's web pages. It keeps no state: each control calls a function
 * from the props at once, so there is no common "Save" step, and the result comes back through the
 * props. Below each selected calendar, its own loading state or error is shown, with a retry for
 * that calendar alone.
 */
import { Alert, Button, Checkbox } from '@mantine/core';
import { SquareArrowOutUpRight } from 'lucide-react';
import { memo } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { DateInput } from '../../foundation/controls/DateInput';
import { DesktopDrawer } from '../../foundation/controls/DesktopDrawer';
import { Icon } from '../../foundation/controls/Icon';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { SourceRow } from '../calendarModel';
import type { CalendarPanelProps } from './CalendarPanel';
import styles from './CalendarSettings.module.css';
import { sourceTone } from './sourceTone';

function SourceState({ source, online, retry }: { source: SourceRow } & Pick<CalendarPanelProps, 'online' | 'retry'>) {
  // An unselected calendar shows nothing, even if its last request failed, because its events
  // aren't missed on the screen.
  if (!source.selected) return null;
  // Trouble comes before loading, so a message stays visible during a new attempt for as long as
  // the error or the partial state is set. A partly loaded calendar without an error text gets the
  // general message.
  if (source.error !== null || source.partial) {
    return (
      <p className={styles.trouble} role="status">
        {source.error ?? translator.__('calendar_events_missing')}
        <button type="button" className={controls.link} disabled={!online} onClick={() => retry(source.id)}>
          {translator.__('drive_retry')}
        </button>
      </p>
    );
  }
  // Reached only without trouble, so a calendar that has loaded completely shows no note.
  return source.loading ? <p className={styles.note}>{translator.__('calendar_updating')}</p> : null;
}

/**
 * The comparison at the end skips a render only if the drawer was closed and stays closed. Opening
 * and closing differ in this value, so both render, and an open drawer renders with each change
 * around it. While closed, it may hold old props and functions, but opening it brings the current
 * ones.
 */
const isClosed = ({ settingsOpen }: CalendarPanelProps) => !settingsOpen;

/**
 * The calendar's settings, for example which calendars are visible. Memoised, so that the closed panel doesn't render
 * again.
 */
export const CalendarSettings = memo(
  function Settings(props: CalendarPanelProps) {
    const { config, sources, busy, online, view, anchor, settingsOpen, settingsError, settings, open, changeDate } =
      props;
    // Decides which of the two links is of use: with 0 of 5 selected, "clear" is disabled, with 5
    // of 5, "reset" is, and with 3 of 5, both work. Without any calendars, both are disabled.
    const selected = sources.filter((source) => source.selected).length;
    // In lower case, because the name is put into the middle of a sentence in languages such as
    // English.
    const viewName = translator.__(`calendar_view_${view}`).toLowerCase();
    // In some languages, the button's text begins with the name of the view, which is in lower case. So its first
    // letter is capitalised below.
    const useView = translateFormat('calendar_use_default', { view: viewName });
    // The drawer is returned in the closed state too and gets `open` as a prop. Its content must
    // therefore cope with a missing configuration: `!config?.can_create` is then true, which
    // disables the button for the default view, and the web links are left out.
    return (
      <DesktopDrawer open={settingsOpen} title={translator.__('calendar_settings_title')} close={() => settings(false)}>
        <div className={styles.settings}>
          <DateInput
            type="date"
            label={translator.__('calendar_go_to_date')}
            required
            withAsterisk={false}
            value={anchor}
            onChange={changeDate}
          />
          <Button variant="default" disabled={busy || !online || !config?.can_create} onClick={props.saveDefault}>
            {busy ? translator.__('calendar_saving') : useView.charAt(0).toUpperCase() + useView.slice(1)}
          </Button>
          {settingsError && (
            <Alert color="red" role="alert">
              {settingsError}
            </Alert>
          )}
          <section className={styles.sources}>
            <div className={styles.heading}>
              <h3>{translator.__('calendar_sources')}</h3>
              <button type="button" className={controls.link} disabled={selected === 0} onClick={props.clearSources}>
                {translator.__('calendar_clear_all')}
              </button>
              <button
                type="button"
                className={controls.link}
                disabled={selected === sources.length}
                onClick={props.resetSources}
              >
                {translator.__('calendar_reset')}
              </button>
            </div>
            {sources.map((source) => (
              <div key={source.id} className={sourceTone(sources, source.id)}>
                <Checkbox
                  color="var(--tone)"
                  label={source.label}
                  checked={source.selected}
                  onChange={() => props.toggleSource(source.id)}
                />
                <SourceState source={source} online={online} retry={props.retry} />
              </div>
            ))}
          </section>
          {config && (
            <div className={styles.links}>
              <button type="button" className={controls.link} onClick={() => open(config.integrations_path)}>
                {translator.__('calendar_connected')} <Icon icon={SquareArrowOutUpRight} size={14} />
              </button>
              <button type="button" className={controls.link} onClick={() => open(config.web_path)}>
                {translator.__('calendar_open_browser')} <Icon icon={SquareArrowOutUpRight} size={14} />
              </button>
            </div>
          )}
        </div>
      </DesktopDrawer>
    );
  },
  (before, after) => isClosed(before) && isClosed(after),
);
