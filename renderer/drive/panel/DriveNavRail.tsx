/*
 * Builds the side navigation of the drive panel from the model's state. Places, shared drives and
 * footer rows are all first described as plain entries and then drawn by one function, so
 * highlighting, badges and closing work the same for each. A click calls the model, whose new
 * state brings the next highlight; the component keeps no state itself. Only the "load more" row
 * is drawn separately, as it opens nothing and leaves the navigation open.
 */
import { PlaceRow } from '../../foundation/places/PlaceRow';
import { PlacesHeading, PlacesNav } from '../../foundation/places/PlacesNav';
import { translateFormat } from '../../foundation/text/translateFormat';
import { driveName } from '../browsing/driveNavigation';
import { DriveIcon } from '../text/DriveIcon';
import { driveText } from '../text/driveText';
import { activeTransferCount } from './activeTransferCount';
import styles from './DriveNavRail.module.css';
import type { DrivePanelModel } from './drivePanelModel';

/**
 * `open` may return a promise, but nobody waits for its result. A badge with a count of 0 isn't
 * drawn, so an entry can pass its count without checking it.
 */
interface Entry {
  key: string;
  icon: string;
  label: string;
  isCurrent: boolean;
  badge?: { count: number; label: string };
  open: () => unknown;
}

export function DriveNavRail({ model }: { model: DrivePanelModel }) {
  const { state, narrow, setNavOpen, editEnabled } = model;
  const { drives, drivesPage, drivesPages, myDriveId, location, view, copies } = state;
  // The location says nothing about the view on screen. Without the check of `view`, a folder
  // would be highlighted together with "Transfers" or "Copies".
  const isIn = (kind: string) => view === 'library' && location.kind === kind;
  // Compares only the drive, so the entry stays highlighted in each subfolder, however deep.
  const isInDrive = (driveId: string | null) => isIn('folder') && location.driveId === driveId;

  const drawEntry = ({ key, icon, label, isCurrent, badge, open }: Entry) => (
    <PlaceRow
      key={key}
      icon={<DriveIcon name={icon} size={16} />}
      label={label}
      isCurrent={isCurrent}
      onClick={() => {
        void open();
        // In a narrow window the navigation lies over the panel, so it closes at once, without
        // waiting for the place to load.
        if (narrow) setNavOpen(false);
      }}
    >
      {badge && badge.count > 0 && (
        <span className={styles.badge} role="img" aria-label={badge.label}>
          {badge.count}
        </span>
      )}
    </PlaceRow>
  );

  const places: Entry[] = [
    {
      key: 'my_drive',
      icon: 'hard-drive',
      label: driveText('my_drive'),
      isCurrent: isInDrive(myDriveId),
      open: model.myDrive,
    },
    ...(['shared', 'recent'] as const).map((kind) => ({
      key: kind,
      icon: kind === 'shared' ? 'users' : 'clock',
      label: driveText(kind),
      isCurrent: isIn(kind),
      open: () => model.collection(kind),
    })),
  ];
  // The personal drive is left out here because `places` already has an entry for it.
  const sharedDrives = drives
    .filter(({ kind }) => kind !== 'personal')
    .map((drive) => ({
      key: drive.id,
      icon: 'folder',
      label: driveName(drive),
      isCurrent: isInDrive(drive.id),
      open: () => model.drive(drive.id, driveName(drive)),
    }));
  const moving = activeTransferCount(model);
  const others: Entry[] = [
    {
      key: 'trash',
      icon: 'trash-can',
      label: driveText('trash'),
      isCurrent: isIn('trash'),
      open: () => model.collection('trash'),
    },
    {
      key: 'transfers',
      icon: 'arrow-up-arrow-down',
      label: driveText('transfers'),
      isCurrent: view === 'transfers',
      badge: { count: moving, label: translateFormat('drive_active_transfers', { count: moving }) },
      open: () => model.view('transfers'),
    },
  ];
  // Existing copies keep this entry reachable even when editing is turned off.
  if (editEnabled || copies.length > 0) {
    // Reminds the user to upload changed working copies, because saving a file in another app doesn't upload it.
    const changed = copies.filter((copy) => copy.changed).length;
    others.push({
      key: 'copies',
      icon: 'file-pen',
      label: driveText('copies'),
      isCurrent: view === 'copies',
      badge: { count: changed, label: `${driveText('copy_changed')}: ${changed}` },
      open: () => model.view('copies'),
    });
  }

  return (
    <PlacesNav
      label={driveText('nav_label')}
      icon={<DriveIcon name="hard-drive" />}
      title={driveText('title')}
      hideLabel={driveText('hide_nav')}
      onHide={() => setNavOpen(false)}
      isOverlay={narrow}
      footer={others.map(drawEntry)}
    >
      {places.map(drawEntry)}
      {sharedDrives.length > 0 && <PlacesHeading text={driveText('shared_drives')} />}
      {sharedDrives.map(drawEntry)}
      {drivesPage < drivesPages && <PlaceRow label={driveText('load_more')} onClick={() => void model.moreDrives()} />}
    </PlacesNav>
  );
}
