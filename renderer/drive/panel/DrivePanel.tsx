/*
 * Puts the drive panel together: navigation, header, current view, dialogs and preview. The
 * controller hook supplies one model that is handed to nearly all parts, so they share their state
 * through it and not with each other. Until the gate is `ready`, a placeholder takes the place of
 * everything else. After that, `view` decides what the main area shows, and in a narrow window the
 * details of an item replace both the header and the file list.
 */
import { Button } from '@mantine/core';
import { TriangleAlert } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { DriveDetailsPane } from '../details/DriveDetailsPane';
import { DrivePreviewModal } from '../details/DrivePreviewModal';
import { DriveDialogHost } from '../dialogs/DriveDialogHost';
import { DriveDuplicatesTool } from '../duplicates/view/DriveDuplicatesTool';
import { DriveFileList } from '../list/DriveFileList';
import { canListLocation } from '../state/driveRules';
import { DriveIcon } from '../text/DriveIcon';
import { driveText } from '../text/driveText';
import { DriveTidyTool } from '../tidy/view/DriveTidyTool';
import { DriveTransfersList } from '../transfers/DriveTransfersList';
import { DriveHeader } from './DriveHeader';
import { DriveNavRail } from './DriveNavRail';
import styles from './DrivePanel.module.css';
import type { DrivePanelModel } from './drivePanelModel';
import { useDrivePanelController } from './useDrivePanelController';
import { useDriveWindowKeys } from './useDriveWindowKeys';
import { WorkingCopiesView } from './WorkingCopiesView';

/** Shown while the drive's settings are loading, and when the user can't use the drive. */
function GatePlaceholder({ model }: { model: DrivePanelModel }) {
  const { gate, error } = model.state;
  // Any error ends the waiting, whatever the gate says, and its message takes precedence over the
  // standard texts. With `denied` and no error, the user sees the drive icon and the text for an
  // account without access.
  const isWaiting = !error && gate !== 'denied' && gate !== 'failed';
  return (
    <div className={styles.gate}>
      {isWaiting ? <Spinner size={24} /> : <DriveIcon name="hard-drive" size={40} strokeWidth={1.5} />}
      <h1>{driveText('title')}</h1>
      <p role="status">{error || driveText(gate === 'denied' ? 'not_for_account' : 'loading')}</p>
      {gate === 'failed' && (
        <Button variant="default" onClick={() => void model.retryBootstrap()}>
          {driveText('retry')}
        </Button>
      )}
    </div>
  );
}

function DriveView({ model }: { model: DrivePanelModel }) {
  const { view, location, tidy, duplicates, detail, detailVisible } = model.state;
  // The tools report only an id and a name, so the drive is added here. It comes from the folder
  // or scope the tool works on, which may differ from the open location; that location's drive is
  // used only if the tool has none.
  const previewIn = (driveId: string | undefined) => (id: string, name: string) =>
    void model.openPreview({ id, name, drive_id: driveId || location.driveId, kind: 'file' });
  switch (view) {
    case 'transfers':
      return <DriveTransfersList model={model} />;
    case 'copies':
      return <WorkingCopiesView model={model} />;
    case 'tidy':
      return <DriveTidyTool onPreview={previewIn(tidy.folder?.driveId)} />;
    case 'duplicates':
      return <DriveDuplicatesTool onPreview={previewIn(duplicates.scope?.driveId)} />;
    case 'library': {
      // The list is unmounted, not just hidden, so it starts anew when the details close.
      // `isDetailAlone` in `DrivePanel` repeats this condition for the header, and the two must
      // stay the same.
      const isCovered = model.narrow && detailVisible && detail !== null;
      return (
        <div className={styles.library}>
          {!isCovered && <DriveFileList model={model} />}
          <DriveDetailsPane model={model} />
        </div>
      );
    }
  }
}

export function DrivePanel() {
  const model = useDrivePanelController();
  const { gate, view, detail, detailVisible, actionError, dialog, location } = model.state;
  const { narrow, navOpen, setNavOpen } = model;
  // Must stay above the return for the gate, because React needs the same hooks in each render,
  // also while the placeholder is shown.
  useDriveWindowKeys(model);
  if (gate !== 'ready') return <GatePlaceholder model={model} />;
  // While no folder or list is open, the error appears in place of the files. The panel must not show it twice.
  const isSaidBelow = view === 'library' && !canListLocation(location);
  // Hides the header exactly when `DriveView` leaves out the list. In the other views the header
  // stays, even if details are still marked as visible.
  const isDetailAlone = narrow && view === 'library' && detailVisible && detail !== null;
  return (
    <div className={styles.panel} data-testid="drive-panel">
      {navOpen && narrow && (
        // biome-ignore lint/a11y/noStaticElementInteractions: keyboard users have a button in the navigation
        // biome-ignore lint/a11y/useKeyWithClickEvents: keyboard users have a button in the navigation
        <div className={styles.veil} onClick={() => setNavOpen(false)} />
      )}
      {navOpen && <DriveNavRail model={model} />}
      <div className={styles.main}>
        {!isDetailAlone && <DriveHeader model={model} />}
        {actionError && !dialog && !isSaidBelow && (
          <p className={styles.warning} role="alert">
            <Icon icon={TriangleAlert} size={16} />
            <span dir="auto">{actionError}</span>
          </p>
        )}
        <DriveView model={model} />
      </div>
      <DriveDialogHost model={model} />
      <DrivePreviewModal model={model} />
    </div>
  );
}
