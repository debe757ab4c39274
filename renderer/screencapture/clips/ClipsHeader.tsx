/*
 * Draws the top of the Clips panel: the title of the current list, its count, the sort menu and
 * the capture button. `view` decides where the data comes from: a cloud view uses `cloud` and can
 * be sorted, while the local view uses `localCount` and has no sort menu. The header keeps no
 * state. Choosing an order calls `onSetFilter`, and the check mark moves when the new filter
 * arrives in the props.
 */
import { Menu } from '@mantine/core';
import { ArrowDownWideNarrow } from 'lucide-react';
import { ActionsDropdown, ActionsDropdownItem } from '../../foundation/controls/ActionsDropdown';
import { Icon } from '../../foundation/controls/Icon';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { NavigationToggle } from '../../foundation/places/NavigationToggle';
import { translator } from '../../foundation/text/translator';
import type { RecorderNavView } from '../../recorder/library/RecorderNav';
import type { CloudFilter, CloudList } from '../../recorder/recorderSlice';
import { recorderCount, recorderText } from '../../recorder/recorderText';
import { CaptureButton, type CaptureCommands } from './CaptureButton';
import styles from './ClipsPanel.module.css';
import type { ClipsPanelProps } from './ClipsPanelProps';

interface ClipsHeaderProps extends Pick<ClipsPanelProps, 'recorderEnabled' | 'shortcuts' | 'onSetFilter'> {
  view: RecorderNavView;
  cloud: CloudList;
  /** Number of captures on this device that the panel lists. Null while they load. */
  localCount: number | null;
  busy: boolean;
  isRecording: boolean;
  commands: CaptureCommands;
  /** Called to show the navigation again. Undefined while the navigation is visible. */
  onShowNav?: () => void;
}

const sorts: ReadonlyArray<[CloudFilter['sort'], string]> = [
  ['newest', 'recorder_sort_newest'],
  ['title', 'recorder_sort_title'],
];

/**
 * Scope `all` gives `recorder_nav_all`, so each scope needs a translation with this prefix.
 * Without the recorder, the local list isn't limited to captures that still have to be uploaded,
 * so it has another title.
 */
function titleKey(view: RecorderNavView, recorderEnabled: boolean): string {
  if (view.kind === 'cloud') return `recorder_nav_${view.scope}`;
  return recorderEnabled ? 'recorder_nav_not_uploaded' : 'recorder_nav_all_captures';
}

/**
 * Returns an empty text while the number is unknown. This differs from zero: `localCount` null
 * gives no text, but 0 gives a count of 0 captures.
 */
function countText({ view, cloud, localCount }: Pick<ClipsHeaderProps, 'view' | 'cloud' | 'localCount'>): string {
  if (view.kind === 'local') return localCount === null ? '' : recorderCount('recorder_count_captures', localCount);
  // This also hides the count while a further page loads or after an error, even if some
  // recordings are already listed.
  if (cloud.phase !== 'loaded') return '';
  const n = cloud.items.length;
  // A null cursor means that there are no further pages, so `n` is the total. Otherwise, 20 loaded
  // recordings are only a part, and the text says that there are more.
  return cloud.cursor === null
    ? recorderCount('recorder_count_recordings', n)
    : recorderText('recorder_count_recordings_more', { n });
}

export function ClipsHeader(props: ClipsHeaderProps) {
  const { view, cloud, recorderEnabled, shortcuts, busy, isRecording, commands, onShowNav, onSetFilter } = props;
  const sort = translator.__('recorder_sort');
  const count = countText(props);
  return (
    <header className={styles.header}>
      {onShowNav && (
        <NavigationToggle isShown={false} label={translator.__('recorder_nav_show')} onToggle={onShowNav} />
      )}
      <div className={styles.titles}>
        <h1>{translator.__(titleKey(view, recorderEnabled))}</h1>
        {/* While the list loads, an empty line takes the place of the count. Otherwise, the search field would move. */}
        <small>{count || '\u00a0'}</small>
      </div>
      {view.kind === 'cloud' && (
        <ActionsDropdown label={sort} tooltip toggleContent={<Icon icon={ArrowDownWideNarrow} />}>
          <Menu.Label>{sort}</Menu.Label>
          {sorts.map(([value, label]) => (
            <ActionsDropdownItem
              key={value}
              label={translator.__(label)}
              isOneOfSeveral
              checked={cloud.filter.sort === value}
              onClick={() => onSetFilter({ sort: value })}
            />
          ))}
        </ActionsDropdown>
      )}
      {isDesktopBuild && (
        <CaptureButton shortcuts={shortcuts} busy={busy} isRecording={isRecording} commands={commands} />
      )}
    </header>
  );
}
