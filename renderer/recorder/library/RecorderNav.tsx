import {
  ChartColumn,
  Clapperboard,
  ExternalLink,
  Laptop,
  LayoutGrid,
  type LucideIcon,
  PanelLeftClose,
  Settings,
  Trash2,
  User,
  Users,
} from 'lucide-react';
import type { ReactNode } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { CloudFilter } from '../recorderSlice';
import styles from './RecorderNav.module.css';

/** What the library shows: the captures on this device, or one part of the cloud. */
export type RecorderNavView = { kind: 'local' } | { kind: 'cloud'; scope: CloudFilter['scope'] };

export interface RecorderNavProps {
  view: RecorderNavView;
  recorderEnabled: boolean;
  localCount: number;
  onSelect: (view: RecorderNavView) => void;
  onOpenInsights: () => void;
  onOpenPreferences: () => void;
  onCollapse: () => void;
}

const cloudRows: ReadonlyArray<[CloudFilter['scope'], LucideIcon]> = [
  ['all', LayoutGrid],
  ['mine', User],
  ['shared', Users],
  ['deleted', Trash2],
];

interface RowProps {
  icon: LucideIcon;
  label: string;
  isCurrent?: boolean;
  onClick: () => void;
  children?: ReactNode;
}

function Row({ icon, label, isCurrent, onClick, children }: RowProps) {
  const words = translator.__(label);
  return (
    <button
      type="button"
      className={styles.row}
      title={words}
      aria-current={isCurrent ? 'page' : undefined}
      onClick={onClick}
    >
      <Icon icon={icon} size={16} />
      <span className={styles.label}>{words}</span>
      {children}
    </button>
  );
}

const Heading = ({ label }: { label: string }) => (
  <h3 className={`${controls.panelHeading} ${styles.heading}`}>{translator.__(label)}</h3>
);

/** The library's own navigation, beside its cards. */
export function RecorderNav(props: RecorderNavProps) {
  const { view, recorderEnabled, localCount, onSelect, onOpenInsights, onOpenPreferences, onCollapse } = props;
  const isShown = (scope: CloudFilter['scope']) => view.kind === 'cloud' && view.scope === scope;
  const hide = translator.__('recorder_nav_hide');
  return (
    <nav className={styles.nav} aria-label={translator.__('recorder_nav_label')}>
      <header className={styles.header}>
        <Icon icon={Clapperboard} />
        <h2>{translator.__('clips')}</h2>
        <button type="button" className={controls.iconButton} title={hide} aria-label={hide} onClick={onCollapse}>
          <Icon icon={PanelLeftClose} />
        </button>
      </header>
      {recorderEnabled && (
        <>
          <Heading label="recorder_nav_group_recordings" />
          {cloudRows.map(([scope, icon]) => (
            <Row
              key={scope}
              icon={icon}
              label={`recorder_nav_${scope}`}
              isCurrent={isShown(scope)}
              onClick={() => onSelect({ kind: 'cloud', scope })}
            />
          ))}
        </>
      )}
      <Heading label="recorder_nav_group_device" />
      <Row
        icon={Laptop}
        label={recorderEnabled ? 'recorder_nav_not_uploaded' : 'recorder_nav_all_captures'}
        isCurrent={view.kind === 'local'}
        onClick={() => onSelect({ kind: 'local' })}
      >
        {localCount > 0 && <span className={styles.count}>{localCount}</span>}
      </Row>
      {recorderEnabled && (
        <>
          <Heading label="recorder_nav_group_more" />
          <Row icon={ChartColumn} label="recorder_insights" onClick={onOpenInsights}>
            <span className={styles.count} title={translator.__('recorder_opens_in_browser')}>
              <Icon icon={ExternalLink} size={14} />
            </span>
          </Row>
          <Row icon={Settings} label="preferences_word" onClick={onOpenPreferences} />
        </>
      )}
    </nav>
  );
}
