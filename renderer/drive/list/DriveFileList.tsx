/*
 * Draws the file pane: the search form, path, notices and pending uploads, followed by the rows
 * or, without items, a hint. The model supplies the state and the loaded page, and user actions go
 * back through it. One drop state is shared by the section's event handlers, the banner and the
 * rows, so they agree on the target. The `hadFocus` ref is shared with the rows too, which lets
 * the keyboard focus survive a change of folder.
 */
import { Button } from '@mantine/core';
import { CloudUpload, FolderOpen, SearchX, TriangleAlert } from 'lucide-react';
import { type FocusEvent, useLayoutEffect, useRef } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { FoundCount } from '../../foundation/searching/FoundCount';
import { translateFormat } from '../../foundation/text/translateFormat';
import { driveLabel } from '../browsing/driveNavigation';
import { DriveDuplicatesNotice, DriveTidyNotice } from '../cards/DriveReceiptNotice';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import { driveTitle, folderName } from '../panel/driveTitle';
import { canListLocation } from '../state/driveRules';
import { driveText } from '../text/driveText';
import { DrivePendingUploads, hasPendingUploads } from '../transfers/DrivePendingUploads';
import styles from './DriveFileList.module.css';
import { DrivePathBar } from './DrivePathBar';
import { DriveRows } from './DriveRows';
import { DriveSearchForm } from './DriveSearchForm';
import { DriveSelectionBar } from './DriveSelectionBar';
import { useDriveDropTarget } from './useDriveDropTarget';

/**
 * Lets the user choose the drive whose trash is listed. The selected value comes from the
 * location, so the choice only stays visible once `collection` has changed the state.
 */
function TrashDrives({ model }: { model: DrivePanelModel }) {
  const { drives, location, myDriveId } = model.state;
  return (
    <label className={styles.trashDrive}>
      {driveText('drive')}
      <select
        value={location.driveId}
        onChange={({ currentTarget }) => void model.collection('trash', currentTarget.value)}
      >
        {drives.map((drive) => (
          <option key={drive.id} value={drive.id}>
            {driveLabel(drive, myDriveId)}
          </option>
        ))}
      </select>
    </label>
  );
}

/** Shows an error above the files that were loaded before. */
function ListError({ model }: { model: DrivePanelModel }) {
  // Without rows, `EmptyList` is responsible for the error, so it never appears twice.
  if (!model.page?.items.length) return null;
  return (
    <p className={styles.failed} role="alert">
      <Icon icon={TriangleAlert} size={16} />
      <span dir="auto">{model.state.error}</span>
      <button type="button" className={controls.link} onClick={() => void model.refresh()}>
        {driveText('retry')}
      </button>
    </p>
  );
}

/** Shown when there are no rows: an error, a placeholder while loading, or a hint. */
function EmptyList({ model }: { model: DrivePanelModel }) {
  const { loading, error, actionError, location } = model.state;
  // If the user's own drive can't be loaded, no folder is open. `actionError` then contains the reason.
  const failure = error || (!loading && !canListLocation(location) && actionError);
  // Checked before the placeholder, because a failed first load leaves no page and would otherwise
  // look like endless loading. While a location can be listed, an `actionError` alone doesn't
  // replace the hint.
  if (failure) {
    return (
      <div className={styles.empty} role="alert">
        <Icon icon={TriangleAlert} size={40} strokeWidth={1.25} />
        <p dir="auto">{failure}</p>
        <Button size="xs" variant="default" onClick={() => void model.refresh()}>
          {driveText('retry')}
        </Button>
      </div>
    );
  }
  // A missing page without an error counts as loading too. The hint about an empty folder
  // therefore needs a loaded page.
  if (loading || !model.page) {
    return (
      <div className={styles.loading}>
        <ListPlaceholder state="loading" />
      </div>
    );
  }
  const isSearch = location.kind === 'search';
  return (
    <div className={styles.empty}>
      <Icon icon={isSearch ? SearchX : FolderOpen} size={40} strokeWidth={1.25} />
      <h2>{driveText(isSearch ? 'no_matches' : 'empty_folder')}</h2>
      <p>{driveText(model.canDropInto() ? 'empty_upload' : 'empty_wait')}</p>
    </div>
  );
}

/**
 * Names the place where dropped files would go, or says that they can't be uploaded there. A
 * target with its own folder takes precedence over the open location.
 */
function DropBanner({ model, drops }: { model: DrivePanelModel; drops: ReturnType<typeof useDriveDropTarget> }) {
  const { target, accepts } = drops;
  if (!target) return null;
  const current = model.state.location.kind === 'folder' ? folderName(model.state) : driveTitle(model.state);
  const name = target.folder?.name ?? current;
  // `data-refuses` is undefined when the drop is accepted, which omits the attribute. React would
  // write false as the text "false", and a style selector for the attribute would still match.
  return (
    <p className={styles.drop} data-refuses={!accepts || undefined} role="status">
      <Icon icon={CloudUpload} size={16} />
      <span>{accepts ? translateFormat('drive_upload_to', { name }) : driveText('cannot_upload_here')}</span>
    </p>
  );
}

export function DriveFileList({ model }: { model: DrivePanelModel }) {
  const { state, page, canDropInto, tidyNotice, duplicatesNotice } = model;
  const { location, error, config, navigationRevision } = state;
  const drops = useDriveDropTarget(model);
  /**
   * True while the list has the keyboard focus. If the user opens another folder, the focus then moves to the new list,
   * or to the hint that the folder is empty.
   */
  const hadFocus = useRef(false);
  const followBlur = ({ currentTarget, relatedTarget }: FocusEvent<HTMLElement>) => {
    // React's blur events bubble, so this also runs when the focus moves between two elements of
    // the section, and `contains` is then true. If nothing receives the focus, `relatedTarget` is
    // null, `contains` returns false, and the flag is cleared.
    if (!currentTarget.contains(relatedTarget)) hadFocus.current = false;
  };
  // True when the results come from another search mode than the one requested. A page without a
  // `mode` shows no note.
  const isOtherMode = location.kind === 'search' && page?.mode !== undefined && page.mode !== location.mode;
  // Only selects the footer's text. It is false as long as there is no `config`.
  const isOneVersion = config?.settings.version_retention_count === 1;
  // Also true while no page has been loaded, so the hint's container covers loading and errors as
  // well.
  const isEmpty = !page?.items.length;
  const empty = useRef<HTMLDivElement>(null);
  // Loading is excluded because rows may still arrive, and the focus should then go to them and
  // not to the hint.
  const hasNoRow = isEmpty && !state.loading;
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again when the user opens another empty folder
  useLayoutEffect(() => {
    // The focus is on the body after the focused element was removed. Checking this avoids taking
    // the focus from a control that the user has moved to, such as the search field. The container
    // has `tabIndex={-1}`, so code can focus it, but the Tab key skips it.
    if (hasNoRow && hadFocus.current && document.activeElement === document.body) empty.current?.focus();
  }, [hasNoRow, navigationRevision]);
  // The count is null during loading and after an error, so that items of an earlier page aren't
  // counted as the result of the new search. Pending uploads hide the hint but not its container,
  // which must stay available for the focus.
  return (
    <section
      className={styles.section}
      aria-label={driveText('files')}
      onFocus={() => {
        // React's focus events bubble, so focusing any control in the section sets this, not only
        // a row.
        hadFocus.current = true;
      }}
      onBlur={followBlur}
      {...drops.section}
    >
      <DropBanner model={model} drops={drops} />
      <DriveSearchForm model={model} />
      <FoundCount
        search={location.kind === 'search' ? `${location.mode} ${location.query}` : ''}
        count={page && !state.loading && !error ? page.items.length : null}
        hasMore={page && page.pagination.page < page.pagination.total_pages}
      />
      <div className={styles.path}>
        <DrivePathBar model={model} />
        <DriveSelectionBar model={model} />
      </div>
      {location.kind === 'trash' && <TrashDrives model={model} />}
      {error && <ListError model={model} />}
      {isOtherMode && <p className={styles.note}>{driveText('names_only')}</p>}
      {tidyNotice && <DriveTidyNotice notice={tidyNotice} />}
      {duplicatesNotice && <DriveDuplicatesNotice notice={duplicatesNotice} />}
      <DrivePendingUploads model={model} />
      {page && !isEmpty && (
        <DriveRows key={navigationRevision} model={model} page={page} drops={drops} hadFocus={hadFocus} />
      )}
      {isEmpty && (
        <div ref={empty} className={styles.face} tabIndex={-1}>
          {!hasPendingUploads(model) && <EmptyList model={model} />}
        </div>
      )}
      {canDropInto() && (
        <footer className={styles.footer}>
          <Icon icon={CloudUpload} size={16} />
          <span>{driveText(isOneVersion ? 'drop_replaces' : 'drop_adds_version')}</span>
        </footer>
      )}
    </section>
  );
}
