/*
 * Renders the navigation of the recorder library: the cloud scopes, the captures on this device,
 * and links to insights and preferences. The parent owns the current view. A click on a scope or
 * on the device row reports a new view through `onSelect`, and the highlight moves only when the
 * parent passes that view back. The cloud and link groups need `recorderEnabled`, while the device
 * group needs a desktop build.
 */
import {
  ChartColumn,
  Clapperboard,
  ExternalLink,
  Laptop,
  LayoutGrid,
  type LucideIcon,
  Settings,
  Trash2,
  User,
  Users,
} from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { PlaceCount, PlaceRow } from '../../foundation/places/PlaceRow';
import { PlacesHeading, PlacesNav } from '../../foundation/places/PlacesNav';
import { translator } from '../../foundation/text/translator';
import type { CloudFilter } from '../recorderSlice';

/**
 * Only a cloud view has a scope, so `kind` must be checked before `scope` is read.
 */
export type RecorderNavView = { kind: 'local' } | { kind: 'cloud'; scope: CloudFilter['scope'] };

interface RecorderNavProps {
  view: RecorderNavView;
  recorderEnabled: boolean;
  /**
   * Shown as a count beside the device row. At zero, no count appears.
   */
  localCount: number;
  onSelect: (view: RecorderNavView) => void;
  onOpenInsights: () => void;
  onOpenPreferences: () => void;
  onCollapse: () => void;
}

/**
 * The rows appear in this order. Each scope also completes a translation key, for example 'mine'
 * gives `recorder_nav_mine`, so a new scope needs a text with such a key as well as a row here.
 */
const cloudRows: ReadonlyArray<[CloudFilter['scope'], LucideIcon]> = [
  ['all', LayoutGrid],
  ['mine', User],
  ['shared', Users],
  ['deleted', Trash2],
];

const Heading = ({ label }: { label: string }) => <PlacesHeading text={translator.__(label)} />;

/**
 * With the recorder disabled on a desktop build, only the device group remains, and its row is
 * labelled as all captures instead of those not uploaded. Insights and preferences are never
 * marked as current, because they aren't views of this list.
 */
export function RecorderNav(props: RecorderNavProps) {
  const { view, recorderEnabled, localCount, onSelect, onOpenInsights, onOpenPreferences, onCollapse } = props;
  // In the local view this is false for every scope, so no cloud row is highlighted together with
  // the device row.
  const isShown = (scope: CloudFilter['scope']) => view.kind === 'cloud' && view.scope === scope;
  return (
    <PlacesNav
      label={translator.__('recorder_nav_label')}
      icon={<Icon icon={Clapperboard} />}
      title={translator.__('clips')}
      hideLabel={translator.__('recorder_nav_hide')}
      onHide={onCollapse}
    >
      {recorderEnabled && (
        <>
          <Heading label="recorder_nav_group_recordings" />
          {cloudRows.map(([scope, icon]) => (
            <PlaceRow
              key={scope}
              icon={<Icon icon={icon} size={16} />}
              label={translator.__(`recorder_nav_${scope}`)}
              isCurrent={isShown(scope)}
              onClick={() => onSelect({ kind: 'cloud', scope })}
            />
          ))}
        </>
      )}
      {isDesktopBuild && (
        <>
          <Heading label="recorder_nav_group_device" />
          <PlaceRow
            icon={<Icon icon={Laptop} size={16} />}
            label={translator.__(recorderEnabled ? 'recorder_nav_not_uploaded' : 'recorder_nav_all_captures')}
            isCurrent={view.kind === 'local'}
            onClick={() => onSelect({ kind: 'local' })}
          >
            {localCount > 0 && <PlaceCount>{localCount}</PlaceCount>}
          </PlaceRow>
        </>
      )}
      {recorderEnabled && (
        <>
          <Heading label="recorder_nav_group_more" />
          <PlaceRow
            icon={<Icon icon={ChartColumn} size={16} />}
            label={translator.__('recorder_insights')}
            onClick={onOpenInsights}
          >
            <PlaceCount title={translator.__('recorder_opens_in_browser')}>
              <Icon icon={ExternalLink} size={14} />
            </PlaceCount>
          </PlaceRow>
          <PlaceRow
            icon={<Icon icon={Settings} size={16} />}
            label={translator.__('preferences_word')}
            onClick={onOpenPreferences}
          />
        </>
      )}
    </PlacesNav>
  );
}
