/*
 * Draws the versions of the file whose details the drive panel holds, with a button to restore an
 * older one and a button to load more. Data flows one way: the component reads everything from the
 * panel model, keeps no state, and hands actions back through manage and moreAccess. The list
 * changes when the model passes new versions.
 */
import { Button } from '@mantine/core';
import { WaitingLine } from '../../foundation/controls/WaitingLine';
import type { DriveVersion } from '../../server/apiSchemas/drive';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import { canEditRole } from '../state/driveRules';
import { driveText } from '../text/driveText';
import { formatDriveDate } from '../text/formatDriveDate';
import { formatDriveSize } from '../text/formatDriveSize';
import styles from './DriveVersionHistory.module.css';

export function DriveVersionHistory({ model }: { model: DrivePanelModel }) {
  const { state, online, actionAccess, manage, moreAccess } = model;
  const { detail, versions, versionsPage, versionsPages, busy, accessLoading } = state;
  // Both buttons are disabled while either flag is set, so no second request can start here in the
  // meantime.
  const isBlocked = busy || accessLoading;
  // Decides whether restore buttons are drawn at all. While detail is missing, canEditRole gets
  // undefined as the role.
  const canRestore = online && actionAccess.write && canEditRole(detail?.role);

  // A version with can_restore false keeps its button, but disabled and with a notice. The
  // comparison is with false, so a missing can_restore still allows restoring.
  const drawVersion = (version: DriveVersion) => {
    const { id, version_number, byte_size, created_at, created_by_name, change_summary, can_restore } = version;
    // The current version is found by ID, not by its place in the list. Without detail, no version
    // counts as current.
    const isCurrent = id === detail?.current_version_id;
    return (
      <li key={id} aria-current={isCurrent || undefined}>
        <div>
          <strong>
            {driveText('version')} {version_number} · {formatDriveSize(byte_size)}
          </strong>
          <small>
            {formatDriveDate(created_at)} · {created_by_name || '—'}
          </small>
          {change_summary && <p dir="auto">{change_summary}</p>}
          {can_restore === false && <small>{driveText('version_unavailable')}</small>}
        </div>
        {canRestore && !isCurrent && (
          <Button
            size="xs"
            variant="default"
            disabled={isBlocked || can_restore === false}
            onClick={() => void manage('restoreVersion', { versionId: id })}
          >
            {driveText('restore_version')}
          </Button>
        )}
      </li>
    );
  };

  return (
    <>
      {accessLoading && <WaitingLine text={driveText('loading')} />}
      {versions.length > 0 && <ol className={styles.versions}>{versions.map(drawVersion)}</ol>}
      {versionsPage < versionsPages && (
        <Button
          className={styles.more}
          size="xs"
          variant="default"
          disabled={isBlocked}
          onClick={() => void moreAccess('versions')}
        >
          {driveText('load_more')}
        </Button>
      )}
    </>
  );
}
