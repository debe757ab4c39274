/*
 * Draws the bar above the calendar, with the steps between dates, the choice of view and the
 * buttons for calendars, refresh, invitations and new events. It keeps no state: a click calls a
 * function from the props, and the new date or view comes back as a prop. The costly controls are
 * memoised and get their handlers from `useStableActions`, because a new function in each render
 * would make them render again. The plain icon buttons are cheap and take inline functions.
 */
import { Button, SegmentedControl } from '@mantine/core';
import { CalendarDays, ChevronLeft, ChevronRight, Mail, Plus, RefreshCw, Settings } from 'lucide-react';
import { memo } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { useStableActions } from '../../foundation/useStableActions';
import type { CalendarViewName } from '../calendarSchemas';
import styles from './CalendarHeader.module.css';
import type { CalendarPanelProps } from './CalendarPanel';
import { moveAnchor, rangeTitle } from './calendarRangeFor';

const views: readonly CalendarViewName[] = ['day', 'week', 'month', 'agenda'];
/**
 * A narrow window offers no week or month. The order here is the order in the control.
 */
const narrowViews: readonly CalendarViewName[] = ['day', 'agenda'];

/**
 * Only buttons with an icon get these classes. "Today" has no icon, so its label is styled as
 * usual.
 */
const tool = { root: styles.tool, section: styles.toolIcon, label: styles.toolName };

interface IconButtonProps {
  icon: typeof RefreshCw;
  /**
   * The button has no visible text, so this serves as both its tooltip and its name for screen
   * readers.
   */
  label: string;
  disabled?: boolean;
  onClick: () => void;
}

const IconButton = ({ icon, label, disabled, onClick }: IconButtonProps) => (
  <button
    type="button"
    className={`${controls.iconButton} ${styles.icon}`}
    title={label}
    aria-label={label}
    disabled={disabled}
    onClick={onClick}
  >
    <Icon icon={icon} />
  </button>
);

/**
 * Memoising compares these props one by one, so callers should pass plain values, imported icons
 * and steady handlers. A single inline function or element would cancel the benefit.
 */
interface HeaderButtonProps {
  label: string;
  icon?: typeof RefreshCw;
  isMain?: boolean;
  disabled?: boolean;
  /**
   * Called without the click event, so that a handler with optional parameters can't mistake the
   * event for an argument.
   */
  onClick: () => void;
}

/** Memoised, because these buttons are slow to render. */
const HeaderButton = memo(function HeaderButton({ label, icon, isMain = false, disabled, onClick }: HeaderButtonProps) {
  return (
    <Button
      size="xs"
      variant={isMain ? 'filled' : 'default'}
      classNames={icon && tool}
      leftSection={icon && <Icon icon={icon} size={16} />}
      disabled={disabled}
      // In a narrow window, only the icon is visible, so the tooltip shows the label.
      title={icon && label}
      onClick={() => onClick()}
    >
      {label}
    </Button>
  );
});

function SourcesButton({ sources, settings }: Pick<CalendarPanelProps, 'sources' | 'settings'>) {
  const selected = sources.filter((source) => source.selected).length;
  const count = sources.length;
  // Also true if there are no calendars, since 0 equals 0. Otherwise, with 2 of 5 selected, the
  // button shows "2/5" and its label gives both numbers, so hidden calendars don't go unnoticed.
  const isAll = selected === count;
  const plain = translator.__('calendar_settings_label');
  const label = isAll ? plain : translateFormat('calendar_settings_some', { label: plain, selected, count });
  return (
    <button
      type="button"
      className={`${controls.iconButton} ${styles.icon} ${styles.sources}`}
      title={label}
      aria-label={label}
      onClick={() => settings(true)}
    >
      <Icon icon={Settings} />
      {!isAll && <span>{`${selected}/${count}`}</span>}
    </button>
  );
}

/** Memoised, so that the control doesn't render again when only the date changes. */
const ViewChoice = memo(function ViewChoice({
  view,
  narrow,
  changeView,
}: Pick<CalendarPanelProps, 'view' | 'narrow' | 'changeView'>) {
  // Mantine passes the chosen value as a plain string. The cast below holds because the values
  // come only from the two lists of view names.
  return (
    <SegmentedControl
      size="xs"
      aria-label={translator.__('calendar_view_label')}
      value={view}
      data={(narrow ? narrowViews : views).map((name) => ({
        value: name,
        label: translator.__(`calendar_view_${name}`),
      }))}
      onChange={(name) => changeView(name as CalendarViewName)}
    />
  );
});

export function CalendarHeader(props: CalendarPanelProps) {
  const { config, online, narrow, view, anchor, days, sources, settings, changeDate, changeView } = props;
  // Both buttons are already visible while the configuration is loading. If they appeared only later, they would move
  // the others, and a click on "Refresh Calendar" could hit "Create event".
  const offered = config ?? { pending_invites_enabled: true, can_create: true };
  // These handlers go to the memoised controls. The arrows for the previous and next dates aren't
  // among them, because their functions depend on the current date and view.
  const steady = useStableActions({
    choose: changeView,
    // Without a date, the calendar still shows the current day when the app has been running overnight.
    goToToday: () => changeDate(''),
    invites: props.invites,
    // `create` accepts a date and an hour. Called without them, it leaves both open, unlike a
    // click on a certain time.
    create: () => props.create(),
  });
  // Until the configuration is there, the last two buttons are visible but disabled. Then its
  // flags decide whether they stay. Creating an event also needs a connection, as does a refresh,
  // while the invitations can be opened offline.
  return (
    <header className={styles.header}>
      <h1 className={styles.name}>
        <Icon icon={CalendarDays} />
        <span>{translator.__('calendar_title')}</span>
      </h1>
      <HeaderButton label={translator.__('calendar_today')} onClick={steady.goToToday} />
      <div className={styles.steps}>
        <IconButton
          icon={ChevronLeft}
          label={translator.__('calendar_previous')}
          onClick={() => changeDate(moveAnchor(anchor, view, -1))}
        />
        <IconButton
          icon={ChevronRight}
          label={translator.__('calendar_next')}
          onClick={() => changeDate(moveAnchor(anchor, view, 1))}
        />
      </div>
      <strong className={styles.range} aria-live="polite">
        {rangeTitle(anchor, view, days)}
      </strong>
      <ViewChoice view={view} narrow={narrow} changeView={steady.choose} />
      <div className={styles.steps}>
        <SourcesButton sources={sources} settings={settings} />
        <IconButton
          icon={RefreshCw}
          label={translator.__('calendar_refresh')}
          disabled={!online}
          onClick={props.refresh}
        />
      </div>
      {offered.pending_invites_enabled && (
        <HeaderButton
          icon={Mail}
          label={translator.__('calendar_invitations')}
          disabled={!config}
          onClick={steady.invites}
        />
      )}
      {offered.can_create && (
        <HeaderButton
          icon={Plus}
          isMain
          label={translator.__('calendar_create_event')}
          disabled={!config || !online}
          onClick={steady.create}
        />
      )}
    </header>
  );
}
